/*
 * Draws the threads row of the channel list, with the styles and label builder that the channels'
 * rows use. Three streams supply the current channel, the unread totals and the threads with
 * unsent replies, and the view derives its highlight, icon and badge from them. A press announces
 * the threads screen and then either calls the caller's `onPress` or opens the threads.
 */
import { useCallback } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { distinctUntilChanged, switchMap } from 'rxjs';
import { switchToGlobalThreads } from '@/actions/local/thread';
import { Badge } from '@/components/Badge';
import { dimsOnPress } from '@/components/press_feedback';
import { Events, Screens } from '@/constants';
import type { ThreadModel } from '@/database/models/thread';
import { observeCurrentChannelId, observeCurrentTeamId } from '@/database/queries/system';
import { observeUnreadsAndMentionsInTeam } from '@/database/queries/thread';
import { observeUnsentThreads } from '@/database/queries/unsent';
import { useIsTablet } from '@/hooks/device';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { DeviceEvents } from '@/utils/device_events';
import { changeOpacity } from '@/utils/theme/color';
import { getRowLabel } from './channel_item_label';
import { getStyleSheet as getRowStyles, textStyle } from './channel_item_styles';
import { UnsentIcon } from './UnsentIcon';

interface Props {
  /** Whether the row is in the home screen's channel list. */
  isOnHome?: boolean;
  /** Whether the threads were opened last from the list, and not a channel. */
  shouldHighlightActive?: boolean;
  /** Whether to use the colours of a screen instead of those of the sidebar. */
  onCenterBg?: boolean;
  /** Called instead of opening the threads. */
  onPress?: () => void;
  /**
   * This and the two props below come from the streams at the end, the others from the caller. It
   * is empty when no channel is open.
   */
  currentChannelId: string;
  /**
   * Counted for the current team together with direct and group messages. When the team changes,
   * the stream switches to the new team's totals and drops the old ones.
   */
  unreadsAndMentions: { unreads: boolean; mentions: number };
  /** The threads with a reply that couldn't be sent. */
  unsent: readonly ThreadModel[];
}

function ThreadsButtonView({ onPress, currentChannelId, unreadsAndMentions: { unreads, mentions }, ...props }: Props) {
  const { isOnHome, onCenterBg, shouldHighlightActive, unsent } = props;
  const intl = useIntl();
  const theme = useTheme();
  const styles = getRowStyles(theme);
  const serverUrl = useServerUrl();
  // On a tablet an open channel takes the highlight, so `shouldHighlightActive` isn't enough while
  // `currentChannelId` is set.
  const isActive = useIsTablet() && shouldHighlightActive && !currentChannelId;

  // The event is sent first and in both cases, so its listeners hear of the press even when the
  // caller's `onPress` replaces the navigation.
  const open = useCallback(() => {
    DeviceEvents.emit(Events.ACTIVE_SCREEN, Screens.THREAD);
    return onPress ? onPress() : switchToGlobalThreads(serverUrl);
  }, [onPress, serverUrl]);
  // The guard wraps the whole of `open`, so a tap that it holds back sends no event either.
  const press = usePreventDoubleTap(open);

  // Used both as the visible text and as the start of the label, so that the two match in any
  // language.
  const name = intl.formatMessage({ id: t('threads'), defaultMessage: 'Threads' });
  // Half as strong when there is nothing new and the row isn't active. On a screen's own ground
  // this colour isn't used.
  const sidebarIcon = isActive || unreads ? theme.sidebarText : changeOpacity(theme.sidebarText, 0.5);
  // The label says "unread" only without mentions: one unread reply gives "Threads, unread", and
  // two mentions give "Threads, 2 mentions". An unsent reply replaces the usual icon, and as that
  // mark has no text of its own, `hasUnsent` brings it into the label. In the name's styles
  // `label.text` follows the row's text style, so its left alignment wins.
  return (
    <Pressable
      role="button"
      aria-current={isActive}
      aria-label={getRowLabel(intl, {
        texts: [name],
        mentionsCount: mentions,
        hasUnsent: unsent.length > 0,
        isUnread: unreads && !mentions,
      })}
      onPress={press}
      style={dimsOnPress([
        styles.container,
        isOnHome && styles.onHome,
        isActive && styles.activeItem,
        isActive && isOnHome && styles.activeOnHome,
      ])}
      testID="channel_list.threads.button"
    >
      {unsent.length > 0 ? (
        <View style={styles.icon}>
          <UnsentIcon />
        </View>
      ) : (
        <GlimmarkIcon
          name="message-text-outline"
          size={24}
          color={onCenterBg ? changeOpacity(theme.centerChannelColor, 0.72) : sidebarIcon}
          style={styles.icon}
        />
      )}
      <Text
        numberOfLines={1}
        style={[
          unreads ? textStyle.bold : textStyle.regular,
          styles.text,
          label.text,
          unreads && styles.highlight,
          isActive && styles.textActive,
          onCenterBg && styles.textOnCenterBg,
        ]}
      >
        {name}
      </Text>
      <Badge style={[styles.badge, onCenterBg && styles.badgeOnCenterBg]} value={mentions} visible={mentions > 0} />
    </Pressable>
  );
}

/** The row that opens the threads which the user follows. */
export const ThreadsButton = withObservables([], ({ database }) => ({
  currentChannelId: observeCurrentChannelId(database).pipe(distinctUntilChanged()),
  unreadsAndMentions: observeCurrentTeamId(database).pipe(
    distinctUntilChanged(),
    switchMap((teamId) => observeUnreadsAndMentionsInTeam(database, { teamId, includeDmGm: true })),
  ),
  unsent: observeUnsentThreads(database),
}))(ThreadsButtonView);

/** On the left in every language, like the channels' names. */
const label = StyleSheet.create({ text: { flex: 1, textAlign: 'left' } });
