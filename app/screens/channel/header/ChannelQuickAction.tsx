import { Platform } from '@platform/react_native/platform';
import { View } from 'react-native';
import { CHANNEL_ACTIONS_OPTIONS_HEIGHT, ChannelActions } from '@/components/channel/actions/ChannelActions';
import { CopyChannelLinkOption } from '@/components/channel/actions/CopyChannelLinkOption';
import { InfoBox } from '@/components/channel/actions/InfoBox';
import { LeaveChannelLabel } from '@/components/channel/actions/LeaveChannelLabel';
import { ITEM_HEIGHT } from '@/components/sheet/SlideUpPanelItem';
import { BOTTOM_SHEET_ANDROID_OFFSET } from '@/constants/bottom_sheet';
import type { Theme } from '@/constants/preferences';
import { bottomSheet, dismissBottomSheet } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/color';
import { bottomSheetSnapPoint } from '@/utils/device';

interface Props {
  channelId: string;
  callsEnabled: boolean;
  isDMorGM: boolean;
}

const MARGIN = 8;
const SEPARATOR_HEIGHT = 1 + 2 * MARGIN;

export function openQuickActions(theme: Theme, props: Props) {
  const rows = hasLinkRow(props) ? 3 : 2;
  const offset = Platform.OS === 'android' ? BOTTOM_SHEET_ANDROID_OFFSET : 0;
  const height = CHANNEL_ACTIONS_OPTIONS_HEIGHT + MARGIN + SEPARATOR_HEIGHT + rows * ITEM_HEIGHT + offset;
  bottomSheet({
    closeButtonId: 'close-channel-quick-actions',
    renderContent: () => <ChannelQuickAction {...props} />,
    snapPoints: [1, bottomSheetSnapPoint(1, height)],
    theme,
    title: '',
  });
}

function ChannelQuickAction(props: Props) {
  const { channelId, callsEnabled } = props;
  const styles = getStyleSheet(useTheme());
  return (
    <>
      <View style={styles.boxes}>
        <ChannelActions channelId={channelId} callsEnabled={callsEnabled} dismissChannelInfo={dismissBottomSheet} />
      </View>
      <InfoBox channelId={channelId} showAsLabel />
      {hasLinkRow(props) && <CopyChannelLinkOption channelId={channelId} showAsLabel />}
      <View style={styles.line} />
      <LeaveChannelLabel channelId={channelId} />
    </>
  );
}

/** The box for calls takes the place of that for the link. */
const hasLinkRow = ({ callsEnabled, isDMorGM }: Props) => callsEnabled && !isDMorGM;

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  boxes: { marginBottom: MARGIN, minHeight: CHANNEL_ACTIONS_OPTIONS_HEIGHT },
  line: { backgroundColor: changeOpacity(centerChannelColor, 0.08), height: 1, marginVertical: MARGIN },
}));
