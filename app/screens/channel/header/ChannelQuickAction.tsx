/*
 * Opens a bottom sheet with the actions for one channel and keeps its height in step with its
 * rows. The first height is computed from the values at the moment of opening. Once mounted, the
 * content follows calls and copy protection by itself, and sends the sheet new snap points when
 * the link row comes or goes. Both heights come from the same function, so a row added to the
 * content has to be counted there too.
 */
import { Navigation } from '@platform/navigation/navigation';
import { Platform } from '@platform/react_native/platform';
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { useAreCallsEnabled } from '@/calls/views';
import { CHANNEL_ACTIONS_OPTIONS_HEIGHT, ChannelActions } from '@/components/channel/actions/ChannelActions';
import { CopyChannelLinkOption } from '@/components/channel/actions/CopyChannelLinkOption';
import { InfoBox } from '@/components/channel/actions/InfoBox';
import { LeaveChannelLabel } from '@/components/channel/actions/LeaveChannelLabel';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { OptionSeparator } from '@/components/option/OptionSeparator';
import { ITEM_HEIGHT } from '@/components/sheet/SlideUpPanelItem';
import { Screens } from '@/constants';
import { BOTTOM_SHEET_ANDROID_OFFSET } from '@/constants/bottom_sheet';
import type { Theme } from '@/constants/preferences';
import { bottomSheet, dismissBottomSheet } from '@/navigation/navigation';
import { isTypeDMorGM } from '@/utils/channel/channel';
import { bottomSheetSnapPoint } from '@/utils/device';

interface Props {
  channelId: string;
  channelType?: string;
  mayLeave: boolean;
  /** Whether calls were on when the sheet opened. The plug-in's configuration may arrive later. */
  callsEnabled: boolean;
}

export const MARGIN = 8;
/**
 * A line of 1 with a margin above and below: 1 + 2 * 8 = 17.
 */
export const SEPARATOR_HEIGHT = 1 + 2 * MARGIN;

export function openQuickActions(theme: Theme, title: string, props: Props) {
  bottomSheet({
    closeButtonId: 'close-channel-quick-actions',
    renderContent: () => <ChannelQuickAction {...props} />,
    snapPoints: snapPointsFor(needsLinkRow(props), props),
    theme,
    title,
  });
}

function ChannelQuickAction(props: Props) {
  const { channelId, channelType, mayLeave } = props;
  const callsEnabled = useAreCallsEnabled(channelId, { channelType, atFirst: props.callsEnabled });
  const isProtected = useIsCopyProtected();
  // The live `callsEnabled` comes last in the spread, so that it replaces the value from the
  // opening.
  const hasLinkRow = !isProtected && needsLinkRow({ ...props, callsEnabled });
  // This also runs after the first rendering. Copy protection is known only through a hook, so the
  // opening height may have counted a link row that isn't drawn; it is corrected here.
  useEffect(
    () => Navigation.updateProps(Screens.BOTTOM_SHEET, { snapPoints: snapPointsFor(hasLinkRow, { mayLeave }) }),
    [hasLinkRow, mayLeave],
  );
  return (
    <>
      <View style={styles.boxes}>
        <ChannelActions channelId={channelId} callsEnabled={callsEnabled} dismissChannelInfo={dismissBottomSheet} />
      </View>
      <InfoBox channelId={channelId} showAsLabel />
      {hasLinkRow && <CopyChannelLinkOption channelId={channelId} showAsLabel />}
      <OptionSeparator />
      <LeaveChannelLabel channelId={channelId} />
    </>
  );
}

/** With calls on, the box for copying the link makes room for the one that starts a call, and becomes a row. */
const needsLinkRow = ({ channelType, callsEnabled }: Props) => callsEnabled && !isTypeDMorGM(channelType);

/**
 * With calls on, in a channel outside direct and group messages that one may leave, this counts
 * two rows, then 17 and a third row for leaving. Without calls and without leaving, one row
 * remains.
 */
function snapPointsFor(hasLinkRow: boolean, { mayLeave }: Pick<Props, 'mayLeave'>) {
  const rows = (hasLinkRow ? 2 : 1) * ITEM_HEIGHT;
  const leaving = mayLeave ? SEPARATOR_HEIGHT + ITEM_HEIGHT : 0;
  const offset = Platform.OS === 'android' ? BOTTOM_SHEET_ANDROID_OFFSET : 0;
  return [1, bottomSheetSnapPoint(1, CHANNEL_ACTIONS_OPTIONS_HEIGHT + MARGIN + rows + leaving + offset)];
}

/**
 * The boxes reserve the height that `snapPointsFor` counts for them, even while they have less to
 * show.
 */
const styles = StyleSheet.create({
  boxes: { marginBottom: MARGIN, minHeight: CHANNEL_ACTIONS_OPTIONS_HEIGHT },
});
