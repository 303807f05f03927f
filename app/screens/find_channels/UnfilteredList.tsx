/*
 * Lists recently viewed channels under a heading of their own. `UnfilteredList` observes the
 * newest entries, turns them into channels and drops those of teams that the user has left; the
 * view passes the result to `ResultList` as rows. Watching `last_viewed_at` makes the list follow
 * when a channel is viewed again.
 */
import { useIntl } from 'react-intl';
import { switchMap } from 'rxjs';
import type { ChannelModel } from '@/database/models/channel';
import { queryMyRecentChannels } from '@/database/queries/channel';
import { retrieveChannels } from '@/database/queries/channel_search';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { FindChannelsHeader } from './FindChannelsHeader';
import { MAX_RESULTS, ofJoinedTeams } from './found';
import { ResultList } from './ResultList';
import { useOpenRow } from './use_open_row';

interface Props {
  close: () => Promise<void>;
  keyboardOverlap: number;
  /** The channels viewed last come first. */
  recentChannels: ChannelModel[];
}

function UnfilteredListView({ close, keyboardOverlap, recentChannels }: Props) {
  const { formatMessage } = useIntl();
  const title = formatMessage({ id: t('mobile.channel_list.recent'), defaultMessage: 'Recent' });
  // With no recent channels `header` is `false`, so that `ResultList` neither draws a heading over
  // nothing nor makes its first child sticky.
  return (
    <ResultList
      header={recentChannels.length > 0 && <FindChannelsHeader sectionName={title} />}
      keyboardOverlap={keyboardOverlap}
      onPress={useOpenRow({ close })}
      rows={recentChannels}
      testID="find_channels.unfiltered_list"
    />
  );
}

/** The channels that the user has viewed recently, shown before the user types a term. */
export const UnfilteredList = withObservables([], ({ database }) => ({
  recentChannels: ofJoinedTeams(
    database,
    queryMyRecentChannels(database, MAX_RESULTS)
      .observeWithColumns(['last_viewed_at'])
      .pipe(switchMap((recent) => retrieveChannels(database, recent, { orderedByLastViewedAt: true }))),
  ),
}))(UnfilteredListView);
