/*
 * Connects the list of channels to the database. The memberships are reduced to a set of ids, by
 * which the view tells the user's own channels from others, and a setting of the server decides
 * whether a very short term is searched at all.
 */
import { map } from 'rxjs';
import { observeTeamId, type SearchContext } from '@/components/autocomplete/observe_team_id';
import { queryAllMyChannel } from '@/database/queries/channel';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observeCurrentUserId } from '@/database/queries/system';
import { withObservables } from '@/hooks/with_observables';
import { membershipsToIdSet } from '@/utils/values';
import { ChannelMentionView } from './ChannelMentionView';

export const ChannelMention = withObservables(['channelId', 'teamId'], (context: SearchContext) => ({
  currentUserId: observeCurrentUserId(context.database),
  isDelayed: observeConfigBooleanValue(context.database, 'DelayChannelAutocomplete'),
  myChannelIds: queryAllMyChannel(context.database).observe().pipe(map(membershipsToIdSet)),
  searchedTeamId: observeTeamId(context),
}))(ChannelMentionView);
