import { Navigation } from '@platform/navigation/navigation';
import { Platform } from '@platform/react_native/platform';
import { useEffect } from 'react';
import { View } from 'react-native';
import { useAreCallsEnabled } from '@/calls/views';
import { CHANNEL_ACTIONS_OPTIONS_HEIGHT, ChannelActions } from '@/components/channel/actions/ChannelActions';
import { CopyChannelLinkOption } from '@/components/channel/actions/CopyChannelLinkOption';
import { InfoBox } from '@/components/channel/actions/InfoBox';
import { LeaveChannelLabel } from '@/components/channel/actions/LeaveChannelLabel';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { PANEL_ITEM_HEIGHT } from '@/components/sheet/SlideUpPanelItem';
import { Screens } from '@/constants';
import { BOTTOM_SHEET_ANDROID_OFFSET } from '@/constants/bottom_sheet';
import type { Theme } from '@/constants/preferences';
import { bottomSheet, dismissBottomSheet } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { isTypeDMorGM } from '@/utils/channel/channel';
import { bottomSheetSnapPoint } from '@/utils/device';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  channelId: string;
  channelType?: string;
  /** Whether calls were on when the sheet opened. The plug-in's configuration may arrive later. */
  callsEnabled: boolean;
}

const MARGIN = 8;
const SEPARATOR_HEIGHT = 1 + 2 * MARGIN;

export function openQuickActions(theme: Theme, title: string, props: Props) {
  bottomSheet({
    closeButtonId: 'close-channel-quick-actions',
    renderContent: () => <ChannelQuickAction {...props} />,
    snapPoints: snapPointsFor(needsLinkRow(props)),
    theme,
    title,
  });
}

function ChannelQuickAction(props: Props) {
  const { channelId, channelType } = props;
  const callsEnabled = useAreCallsEnabled(channelId, { channelType, atFirst: props.callsEnabled });
  const isProtected = useIsCopyProtected();
  const hasLinkRow = !isProtected && needsLinkRow({ ...props, callsEnabled });
  useEffect(
    () => Navigation.updateProps(Screens.BOTTOM_SHEET, { snapPoints: snapPointsFor(hasLinkRow) }),
    [hasLinkRow],
  );
  const styles = getStyleSheet(useTheme());
  return (
    <>
      <View style={styles.boxes}>
        <ChannelActions channelId={channelId} callsEnabled={callsEnabled} dismissChannelInfo={dismissBottomSheet} />
      </View>
      <InfoBox channelId={channelId} showAsLabel />
      {hasLinkRow && <CopyChannelLinkOption channelId={channelId} showAsLabel />}
      <View style={styles.line} />
      <LeaveChannelLabel channelId={channelId} />
    </>
  );
}

/** With calls on, the box for copying the link makes room for the one that starts a call, and becomes a row. */
const needsLinkRow = ({ channelType, callsEnabled }: Props) => callsEnabled && !isTypeDMorGM(channelType);

function snapPointsFor(hasLinkRow: boolean) {
  const rows = hasLinkRow ? 3 : 2;
  const offset = Platform.OS === 'android' ? BOTTOM_SHEET_ANDROID_OFFSET : 0;
  const height = CHANNEL_ACTIONS_OPTIONS_HEIGHT + MARGIN + SEPARATOR_HEIGHT + rows * PANEL_ITEM_HEIGHT + offset;
  return [1, bottomSheetSnapPoint(1, height)];
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  boxes: { marginBottom: MARGIN, minHeight: CHANNEL_ACTIONS_OPTIONS_HEIGHT },
  line: { backgroundColor: changeOpacity(centerChannelColor, 0.08), height: 1, marginVertical: MARGIN },
}));
