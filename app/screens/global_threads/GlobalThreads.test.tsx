/*
 * Shows the threads screen in a browser with a test database and with spies in place of the
 * client's calls. The tests check when the list may claim to be empty, what a row says and how it
 * follows its thread, which thread comes first, and how older threads are fetched. In each of them
 * the answer of `getThreads` is set before the screen is shown, since loading starts with the
 * screen.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { newChannel, newPost, newRecord, save } from '@/database/testing/test_database';
import type { ApiThread } from '@/types/thread';
import { GlobalThreads } from './GlobalThreads';

const { getServer, show } = openTestPostScreens({});

const showThreads = () => show(<GlobalThreads componentId="GlobalThreads" />);
/**
 * The casts let a test give just the fields that matter to it, so the compiler won't notice a
 * misspelt one.
 */
const answer = (threads: object[]) => ({ threads: threads as ApiThread[] }) as never;

/**
 * Saves what a followed thread of team `t1` consists of here: the first post, the thread and its
 * link to the team. `values` is spread last and so replaces the defaults, such as a latest reply
 * made just now.
 */
async function store(id: string, message: string, values = {}) {
  const { database } = getServer();
  await save(
    database,
    newPost(database, id, { message, userId: 'ann' }),
    newRecord(database, 'Thread', { id, isFollowing: true, replyCount: 2, lastReplyAt: Date.now(), ...values }),
    newRecord(database, 'ThreadsInTeam', { id, threadId: id, teamId: 't1' }),
  );
}

test('there are said to be no threads only when the server has said so', async () => {
  // Replaced as soon as the promise is made, because a promise runs its executor at once. The test
  // can thus choose the moment of failure.
  let fail = () => {};
  const getThreads = vi.spyOn(getServer().client, 'getThreads').mockReturnValue(
    new Promise((_, reject) => {
      fail = () => reject(new Error('offline'));
    }),
  );
  await showThreads();
  const claim = page.getByText(/No (followed|unread) threads/);
  await expect.element(page.getByRole('progressbar')).toBeVisible();
  expect(claim.query()).toBeNull();
  // The tab is changed while the request is still pending, so the failure and the later claim both
  // have to show under Unreads.
  await page.getByRole('tab', { name: 'Unreads' }).click();
  fail();
  await expect.element(page.getByText('This couldn’t be loaded')).toBeVisible();
  expect(claim.query()).toBeNull();
  getThreads.mockResolvedValue(answer([]));
  await button('Retry').click();
  await expect.element(page.getByText('No unread threads')).toBeVisible();
});

// The message has 49 times two characters and then “b”, which is the 99th. The family emoji after
// it is several code points joined into one, and the preview has to drop it whole instead of
// keeping a part.
test('a row follows its thread, and its preview ends with “…”, before an emoji that it would cut', async () => {
  const unread = { id: 'p1', reply_count: 2, last_reply_at: Date.now(), unread_replies: 2, unread_mentions: 100 };
  vi.spyOn(getServer().client, 'getThreads').mockResolvedValue(answer([unread]));
  await store('p1', `${'a '.repeat(49)}b👩‍👩‍👧 and more`, { unreadReplies: 2, unreadMentions: 100 });
  // Has nothing unread, so under Unreads the single `article` expected below must be the other
  // thread.
  await store('p2', 'Read');
  await showThreads();
  await page.getByRole('tab', { name: 'Unreads' }).click();
  await expect.element(page.getByRole('article')).toHaveTextContent(/^99\+ann.*Now(a ){49}b…2 new replies$/);

  vi.spyOn(getServer().client, 'updateTeamThreadsAsRead').mockResolvedValue({ status: 'OK' });
  // The first press just opens the question; the second one agrees to it.
  await button('Mark all as read').click();
  await button('Mark read').click();
  await expect.element(page.getByText('No unread threads')).toBeVisible();
  await expect.element(button('Mark all as read')).toBeDisabled();
});

test('a thread with a reply that couldn’t be sent comes first, in either tab', async () => {
  const { database, operator } = getServer();
  // Never settles, so the order below comes from the stored records alone.
  vi.spyOn(getServer().client, 'getThreads').mockReturnValue(new Promise(() => {}));
  const config = { CollapsedThreads: 'always_on', Version: '9.0.0' };
  const configs = Object.entries(config).map(([id, value]) => ({ id, value }));
  await operator.handleConfigs({ configs, configsToDelete: [], prepareRecordsOnly: false });
  await store('p1', 'Unread', { unreadReplies: 1 });
  // This thread is saved without `isFollowing` and without a link to the team, so the failed reply
  // is what brings it into the list.
  await save(
    database,
    newPost(database, 'p2', { message: 'Unanswered', userId: 'ann' }),
    newRecord(database, 'Thread', { id: 'p2' }),
    newPost(database, 'me:1', { pendingPostId: 'me:1', rootId: 'p2', userId: 'me', props: { failed: true } }),
  );
  await showThreads();
  await page.getByRole('tab', { name: 'Unreads' }).click();
  // Reads the page anew at each poll, as the rows may still change.
  const rows = () => page.getByRole('article').elements();
  await expect
    .poll(() => rows().map((row) => row.getAttribute('aria-label')))
    .toEqual([expect.stringMatching(/^ann, .*Message not sent$/), expect.stringMatching(/^ann, .*unread$/)]);
});

test('threads that come after the list has been drawn are few, and so all there are', async () => {
  const getThreads = vi.spyOn(getServer().client, 'getThreads').mockResolvedValue(answer([]));
  await showThreads();
  await expect.element(page.getByText('No followed threads yet')).toBeVisible();
  // Saved once the empty list is on screen. The single thread must set off a request for those
  // before it, and the empty answer then proves that the end is reached.
  await store('p1', 'Newest');
  await expect.element(page.getByText("That's the end of the list!")).toBeVisible();
  expect(getThreads.mock.lastCall?.[2]?.before).toBe('p1');
});

test('paging goes on behind a whole page of hidden threads', async () => {
  const { client, database } = getServer();
  const told = (id: string, channel_id: string, time: number) => {
    const post = { id, channel_id, user_id: 'ann', message: `Thread ${id}`, create_at: 1, delete_at: 0 };
    return { id, post, reply_count: 1, last_reply_at: time, delete_at: 0, participants: [] };
  };
  // Sixty threads whose times fall from 1000 to 941, so `h59` is the oldest and the one to go on
  // from.
  const hidden = Array.from({ length: 60 }, (_, index) => told(`h${index}`, 'archived', 1000 - index));
  // Keyed by the `before` of a request. A request without one finds no page and gets an empty
  // answer.
  const pages: Record<string, object[]> = { p1: hidden, h59: [told('old', 'c1', 5)] };
  const getThreads = vi
    .spyOn(client, 'getThreads')
    .mockImplementation(async (_user, _team, { before = '' } = {}) => answer(pages[before] ?? []));
  // The channel is archived, so its sixty threads don't lengthen the visible list. Paging must go
  // on from `h59` and not from `p1`, which is still the last thread shown.
  await save(database, newChannel(database, 'archived', { teamId: 't1', deleteAt: 1 }));
  await store('p1', 'Newest');
  await showThreads();
  await expect.element(page.getByText('Thread old')).toBeVisible();
  await expect.element(page.getByText("That's the end of the list!")).toBeVisible();
  // Calls without `before` add nothing to the list, since `flatMap` flattens the empty array away.
  // What is left shows that each page was asked for once.
  expect(getThreads.mock.calls.flatMap(([, , options]) => options?.before || [])).toEqual(['p1', 'h59']);
});
