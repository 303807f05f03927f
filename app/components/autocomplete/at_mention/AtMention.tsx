/*
 * Supplies the list of mentions with ids, settings and rights from the local database, so that the
 * view itself only receives plain values. Both rights come from one helper, which combines the
 * channel with the current user, and both group constraints from another, which reduces a record
 * to a boolean.
 */
import { combineLatest, distinctUntilChanged, map, type Observable, switchMap } from 'rxjs';
import { observeTeamId, type SearchContext } from '@/components/autocomplete/observe_team_id';
import { observeUserRowSettings } from '@/components/user/user_row_settings';
import { Permissions } from '@/constants/permissions';
import { observeChannel } from '@/database/queries/channel';
import { observePermissionForChannel } from '@/database/queries/role';
import { observeCurrentUserId } from '@/database/queries/system';
import { observeTeam } from '@/database/queries/team';
import { observeCurrentUser } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { AtMentionView } from './AtMentionView';

export const AtMention = withObservables(['channelId', 'teamId'], (context: SearchContext) => {
  const { database, channelId = '' } = context;
  const channel = observeChannel(database, channelId);
  const teamId = observeTeamId(context);
  // A right depends on the channel and on the user. When either changes, switchMap drops the
  // permission observed for the earlier pair, so an outdated result can't arrive after a newer
  // one.
  const observeRight = (permission: string) =>
    combineLatest([channel, observeCurrentUser(database)]).pipe(
      switchMap(([stored, user]) =>
        observePermissionForChannel(database, stored, { user, permission, defaultValue: false }),
      ),
      distinctUntilChanged(),
    );
  return {
    currentUserId: observeCurrentUserId(database),
    isChannelConstrained: observeIsConstrained(channel),
    isTeamConstrained: observeIsConstrained(teamId.pipe(switchMap((id) => observeTeam(database, id)))),
    searchedTeamId: teamId,
    settings: combineLatest(observeUserRowSettings(database)),
    useChannelMentions: observeRight(Permissions.USE_CHANNEL_MENTIONS),
    useGroupMentions: observeRight(Permissions.USE_GROUP_MENTIONS),
  };
})(AtMentionView);

/**
 * A missing record, null and undefined all become false. Other changes to the record don't get
 * past distinctUntilChanged.
 */
const observeIsConstrained = (record: Observable<{ isGroupConstrained?: boolean | null } | undefined>) =>
  record.pipe(
    map((stored) => Boolean(stored?.isGroupConstrained)),
    distinctUntilChanged(),
  );
