import { map } from 'rxjs';
import { observeTeamId, type Place } from '@/components/autocomplete/observe_team_id';
import { queryAllMyChannel } from '@/database/queries/channel';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observeCurrentUserId } from '@/database/queries/system';
import { withObservables } from '@/hooks/with_observables';
import { ChannelMentionView } from './ChannelMentionView';

export const ChannelMention = withObservables(['channelId', 'teamId'], (place: Place) => ({
  currentUserId: observeCurrentUserId(place.database),
  isDelayed: observeConfigBooleanValue(place.database, 'DelayChannelAutocomplete'),
  myChannelIds: queryAllMyChannel(place.database)
    .observe()
    .pipe(map((mine) => new Set(mine.map(({ id }) => id)))),
  searchedTeamId: observeTeamId(place),
}))(ChannelMentionView);
