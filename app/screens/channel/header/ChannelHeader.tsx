/*
 * Gathers from the database what the channel header shows and hands it to the view as props. Most
 * values derive from one observed channel and pass on only real changes, so that an update to some
 * other column doesn't render the header again. If the channel isn't found, they fall back to an
 * empty name, no partner and no right to leave.
 */
import { combineLatest, distinctUntilChanged, map, of, switchMap } from 'rxjs';
import { canLeave } from '@/components/channel/actions/LeaveChannelLabel';
import { General } from '@/constants';
import { observeChannel, observeChannelInfo } from '@/database/queries/channel';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observeCurrentUserId } from '@/database/queries/system';
import { observeCurrentUser, observeUser } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { getUserIdFromChannelName } from '@/utils/user/user';
import { ChannelHeaderView } from './ChannelHeaderView';

/**
 * `partner` is looked up only in a direct channel: for the user `me`, the name `bob__me` gives
 * `bob`, whose record is then observed. `switchMap` drops the former partner when the channel
 * changes.
 */
export const ChannelHeader = withObservables(['channelId'], ({ database, channelId }) => {
  const channel = observeChannel(database, channelId);
  const currentUserId = observeCurrentUserId(database);
  return {
    currentUserId,
    channelType: channel.pipe(
      map((one) => one?.type),
      distinctUntilChanged(),
    ),
    mayLeave: combineLatest([channel, observeCurrentUser(database)]).pipe(
      map(([one, user]) => one !== undefined && canLeave(one, { isGuest: user?.isGuest ?? false })),
      distinctUntilChanged(),
    ),
    displayName: channel.pipe(
      map((one) => one?.displayName ?? ''),
      distinctUntilChanged(),
    ),
    partner: combineLatest([channel, currentUserId]).pipe(
      map(([one, userId]) => (one?.type === General.DM_CHANNEL ? getUserIdFromChannelName(userId, one.name) : '')),
      distinctUntilChanged(),
      switchMap((partnerId) => (partnerId ? observeUser(database, partnerId) : of(undefined))),
    ),
    memberCount: observeChannelInfo(database, channelId).pipe(
      map((info) => info?.memberCount ?? 0),
      distinctUntilChanged(),
    ),
    isCustomStatusEnabled: observeConfigBooleanValue(database, 'EnableCustomUserStatuses'),
  };
})(ChannelHeaderView);
