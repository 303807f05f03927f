/*
 * Shows the posts the user has saved as a tab. A saved post is a preference whose `name` is the id
 * of the post, so the list is built in two steps: the preferences give the ids, and the ids give
 * the posts. Both steps are observed, which lets a post join or leave the list without a fetch.
 * The fetches are left to `PostTab`.
 */
import { map, of, switchMap } from 'rxjs';
import { fetchSavedPosts } from '@/actions/remote/post_list';
import { EmptyNotice } from '@/components/EmptyNotice';
import { Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { queryPostsById } from '@/database/queries/post';
import { querySavedPostsPreferences } from '@/database/queries/preference';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { BadgedMessages } from '@/screens/home/post_tab/BadgedMessages';
import { PostTab } from '@/screens/home/post_tab/PostTab';

const SavedMessagesView = ({ posts }: { posts: readonly PostModel[] }) => (
  <PostTab
    location={Screens.SAVED_MESSAGES}
    title={{ id: t('screen.saved_messages.title'), defaultMessage: 'Saved Messages' }}
    subtitle={{ id: t('screen.saved_messages.subtitle'), defaultMessage: "All messages you've saved for follow up" }}
    posts={posts}
    fetchPosts={fetchSavedPosts}
    fetchPage={fetchSavedPosts}
    empty={<EmptySavedMessages />}
    spinnerColor="buttonBg"
    skipSavedPostsHighlight
    testID="saved_messages"
  />
);

/**
 * `observeWithColumns` also emits when the `name` of a listed preference changes, where a plain
 * `observe` would tell only of added and removed records. `switchMap` then ends the query for the
 * earlier ids, so two queries never feed the list at once.
 */
export const SavedMessages = withObservables([], ({ database }) => ({
  posts: querySavedPostsPreferences(database, { value: 'true' })
    .observeWithColumns(['name'])
    .pipe(
      map((saved) => saved.map(({ name }) => name)),
      switchMap((ids) => (ids.length ? queryPostsById(database, ids, 'asc').observe() : of([]))),
    ),
}))(SavedMessagesView);

/**
 * Reads `SavedPostsIcon` only when it renders, by which time the constant below has been set.
 */
const EmptySavedMessages = () => (
  <EmptyNotice
    drawing={<SavedPostsIcon />}
    title={{ id: t('saved_messages.empty.title'), defaultMessage: 'No saved messages yet' }}
    text={{
      id: t('saved_messages.empty.paragraph'),
      defaultMessage:
        'To save something for later, long-press on a message and choose Save from the menu. Saved messages are only visible to you.',
    }}
  />
);

const SavedPostsIcon = () => (
  <BadgedMessages>
    <path d="M-4-7h8a1.5 1.5 0 0 1 1.5 1.5v13L0 4l-5.5 3.5v-13A1.5 1.5 0 0 1-4-7z" />
  </BadgedMessages>
);
