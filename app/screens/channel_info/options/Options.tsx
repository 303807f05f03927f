/*
 * Feeds OptionsView with live data for one channel. Each prop is an observable built from the
 * database and the channel id, so a change in the stored settings, counts, user or permissions
 * reaches the rows without any action here. The two permissions depend on the current user:
 * switchMap drops the checks for the previous user when that record emits again, and without a
 * user both are false.
 */
import { combineLatest, map, of, switchMap } from 'rxjs';
import { Channel } from '@/constants';
import type { ChannelInfoModel } from '@/database/models/channel_info';
import type { Database } from '@/database/objects/database';
import { observeChannelInfo, observeChannelSettings } from '@/database/queries/channel';
import { observeDefaultPushLevel } from '@/database/queries/channel_notifications';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { observeCanManageChannelMembers, observeCanManageChannelSettings } from '@/database/queries/role';
import { observeCurrentUser } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { observeDisplayName } from '@/screens/channel_info/observe_display_name';
import { effectivePushLevel, isChannelMentionsIgnored } from '@/utils/channel/channel_notifications';
import { type Counts, OptionsView } from './OptionsView';

/** The user's settings for the channel, and the ways to the screens about it. */
export const Options = withObservables(['channelId'], ({ database, channelId }) => ({
  displayName: observeDisplayName(database, channelId),
  counts: observeChannelInfo(database, channelId).pipe(map(readCounts)),
  notifying: observeNotifying(database, channelId),
  isCRTEnabled: observeIsCRTEnabled(database),
  canManageMembers: observeCurrentUser(database).pipe(
    switchMap((user) => (user ? observeCanManageChannelMembers(database, channelId, user) : of(false))),
  ),
  canManageSettings: observeCurrentUser(database).pipe(
    switchMap((user) => (user ? observeCanManageChannelSettings(database, channelId, user) : of(false))),
  ),
}))(OptionsView);

/** Undefined until the server has sent the numbers. They come together, and every channel has a member. */
function readCounts(info?: ChannelInfoModel): Counts {
  // A member count of 0 is treated like a missing record. With 5 files and 0 members the result is
  // {}, so the rows show no numbers instead of misleading ones.
  if (!info?.memberCount) return {};
  return { files: info.filesCount, members: info.memberCount, pinnedPosts: info.pinnedPostCount };
}

/**
 * Joins the channel's own props with the user's and the default level, as the mention and push
 * settings each need two of them. combineLatest emits nothing until all three sources have emitted
 * once. Without stored props, followsThreads is false.
 */
const observeNotifying = (database: Database, channelId: string) =>
  combineLatest([
    observeChannelSettings(database, channelId).pipe(map((settings) => settings?.notifyProps)),
    observeCurrentUser(database),
    observeDefaultPushLevel(database, channelId),
  ]).pipe(
    map(([notifyProps, user, defaultLevel]) => ({
      followsThreads: notifyProps?.channel_auto_follow_threads === Channel.CHANNEL_AUTO_FOLLOW_THREADS_TRUE,
      ignoresMentions: isChannelMentionsIgnored(notifyProps, user?.notifyProps),
      pushLevel: effectivePushLevel(notifyProps?.push, defaultLevel),
    })),
  );
