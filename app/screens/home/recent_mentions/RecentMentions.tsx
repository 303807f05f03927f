/*
 * Shows the posts that mention the user as a tab. The stored ids of the mentions are observed in
 * the database, the posts with those ids are looked up, and the result goes to `PostTab` as
 * `mentions`. The server is asked apart from that, through the two fetch functions and through
 * `useNewMentions` while the tab is open. The view reads none of those answers itself, so what
 * they bring can reach `mentions` only by way of the database.
 */
import { distinctUntilChanged, of, switchMap } from 'rxjs';
import { fetchRecentMentions } from '@/actions/remote/search';
import { EmptyNotice } from '@/components/EmptyNotice';
import { Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { queryPostsById } from '@/database/queries/post';
import { observeRecentMentions } from '@/database/queries/system';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { BadgedMessages } from '@/screens/home/post_tab/BadgedMessages';
import { PostTab } from '@/screens/home/post_tab/PostTab';
import type { FetchPage } from '@/screens/home/post_tab/use_later_pages';
import { useNewMentions } from './use_new_mentions';

/**
 * A constant outside the component keeps its identity between renders. `useTabFetch` fetches again
 * in a focused tab as soon as it is given another function.
 */
const fetchNewest = (serverUrl: string) => fetchRecentMentions(serverUrl);
const fetchPage: FetchPage = (serverUrl, page) => fetchRecentMentions(serverUrl, page, { keepsListed: true });

function RecentMentionsView({ mentions }: { mentions: readonly PostModel[] }) {
  useNewMentions();
  return (
    <PostTab
      location={Screens.MENTIONS}
      title={{ id: t('screen.mentions.title'), defaultMessage: 'Recent Mentions' }}
      subtitle={{ id: t('screen.mentions.subtitle'), defaultMessage: "Messages you've been mentioned in" }}
      posts={mentions}
      fetchPosts={fetchNewest}
      fetchPage={fetchPage}
      empty={<EmptyMentions />}
      spinnerColor="centerChannelColor"
      testID="recent_mentions"
    />
  );
}

/**
 * `String` joins the ids into one key: a new array with the ids a and b gives "a,b" again, so the
 * running post query is kept. Other ids, or another order, make `switchMap` drop that query and
 * start a new one. Without ids the list is empty and no query is made.
 */
export const RecentMentionsScreen = withObservables([], ({ database }) => ({
  mentions: observeRecentMentions(database).pipe(
    distinctUntilChanged(Object.is, String),
    switchMap((ids) => (ids.length ? queryPostsById(database, ids, 'asc').observe() : of([]))),
  ),
}))(RecentMentionsView);

const EmptyMentions = () => (
  <EmptyNotice
    drawing={<MentionIcon />}
    title={{ id: t('mentions.empty.title'), defaultMessage: 'No Mentions yet' }}
    text={{
      id: t('mentions.empty.paragraph'),
      defaultMessage: "You'll see messages here when someone mentions you or uses terms you're monitoring.",
    }}
  />
);

const MentionIcon = () => (
  <BadgedMessages>
    <circle r={3.2} />
    <path d="M3.2-3.2v4a2.4 2.4 0 0 0 4.8 0V0a8 8 0 1 0-3.2 6.4" />
  </BadgedMessages>
);
