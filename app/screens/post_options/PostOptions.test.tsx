import { resetManagedConfig } from '@platform/device/managed_config';
import { Clipboard } from '@platform/media/clipboard';
import { Navigation } from '@platform/navigation/navigation';
import { of } from 'rxjs';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { addRecentReaction } from '@/actions/local/reaction';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { Preferences, Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import type { RoleModel } from '@/database/models/role';
import type { TeamModel } from '@/database/models/team';
import type { ThreadModel } from '@/database/models/thread';
import { prepareAsDeleted } from '@/database/operator/post_deletion';
import { queryPostsById } from '@/database/queries/post';
import { newChannel, newPost, newRecord, save, settle } from '@/database/testing/test_database';
import { AppsManagerSingleton } from '@/managers/apps_manager';
import { dismissBottomSheet, openAsBottomSheet } from '@/navigation/navigation';
import type { ScreenProps } from '@/navigation/screen_props';
import { EditPost } from '@/screens/edit_post/EditPost';
import { SnackBar } from '@/screens/snack_bar/SnackBar';
import { PostOptions } from './PostOptions';

const { getServer, show } = openTestPostScreens({ PostOptions, EditPost, SnackBar });
const OK = { status: 'OK' } as const;

beforeEach(async () => {
  const { database, setConfig } = getServer();
  const permissions = ['create_post', 'add_reaction', 'edit_post', 'delete_post'];
  await save(
    database,
    newRecord<RoleModel>(database, 'Role', { id: 'r1', name: 'system_user', permissions }),
    newRecord<TeamModel>(database, 'Team', { id: 't1', name: 'sales' }),
    newRecord<TeamModel>(database, 'Team', { id: 't2', name: 'docks' }),
    newRecord<ThreadModel>(database, 'Thread', { id: 'p1' }),
    newChannel(database, 'direct', { type: 'D' }),
    newChannel(database, 'other', { teamId: 't2' }),
    newChannel(database, 'archived', { teamId: 't1', deleteAt: 1 }),
    newChannel(database, 'square', { teamId: 't1', name: 'town-square' }),
  );
  await setConfig({
    CollapsedThreads: 'always_on',
    FeatureFlagCollapsedThreads: 'true',
    Version: '10.0.0',
    ExperimentalTownSquareIsReadOnly: 'true',
  });
  await show();
});

async function store(values: Parameters<typeof newPost>[2] = {}, id = 'p1') {
  const post = newPost(getServer().database, id, { userId: 'ann', message: 'Ahoy', ...values });
  await save(post.database, post);
  return post;
}

const open = (post: ScreenProps['PostOptions']['post'], sourceScreen = 'Channel') =>
  openAsBottomSheet({
    closeButtonId: 'close-post-options',
    props: { post, sourceScreen, showAddReaction: true },
    screen: Screens.POST_OPTIONS,
    theme: Preferences.THEMES.denim,
    title: 'Options',
  });
const rows = () =>
  page
    .getByTestId('optionItem.label')
    .elements()
    .map((row) => row.textContent)
    .join(', ');
const closes = () => expect.poll(() => Navigation.openIds()).not.toContain(Screens.POST_OPTIONS);

test.each([
  ['another’s post', {}, 'Reply, Follow Message, Mark as Unread, Copy Link, Save, Copy Text, Pin to Channel'],
  [
    'an own, pinned one',
    { userId: 'me', isPinned: true },
    'Reply, Follow Message, Copy Link, Save, Copy Text, Unpin from Channel, Edit, Delete',
  ],
  [
    'one without text, archived',
    { userId: 'me', channelId: 'archived', message: '' },
    'Follow Message, Copy Link, Save',
  ],
  ['a read-only one', { channelId: 'square' }, 'Follow Message, Mark as Unread, Copy Link, Save, Copy Text'],
])('the rows of %s', async (_, values, expected) => {
  await open(await store(values));
  await expect.poll(rows).toBe(expected);
});

test('a double press acts once, after the sheet has gone', async () => {
  const openAtRequests: unknown[] = [];
  vi.spyOn(getServer().client, 'pinPost').mockImplementation(() => {
    openAtRequests.push(Navigation.openIds());
    return new Promise(() => {});
  });
  // The presses come as soon as the row is there, before it is painted.
  const closing = new Promise<void>((resolve) => {
    const observer = new MutationObserver(() => {
      const row = button('Pin to Channel').query();
      if (!row) return;
      observer.disconnect();
      for (const _ of [1, 2]) row.dispatchEvent(new MouseEvent('click', { bubbles: true }));
      resolve(dismissBottomSheet(Screens.POST_OPTIONS)); // the handlers of the presses wait for the same
    });
    observer.observe(document.body, { childList: true, subtree: true });
  });
  await open(await store());
  await closing;
  await settle();
  await expect.poll(() => openAtRequests).toEqual([[Screens.HOME]]);
});

test.each([
  ['pinPost', 'Pin to Channel'],
  ['deletePost', 'Delete'],
] as const)('when %s fails, the user is told: the sheet is gone', async (route, row) => {
  vi.spyOn(getServer().client, route).mockRejectedValue(new Error('Not here'));
  await open(await store({ userId: 'me' }));
  await button(row).click();
  const dialog = page.getByRole('alertdialog');
  if (row === 'Delete') await dialog.getByRole('button', { name: 'Delete' }).click();
  await expect.element(dialog.getByText('Not here')).toBeVisible();
  await dialog.getByRole('button', { name: 'OK' }).click();
});

test.each([
  ['Copy Link', 'direct', `${SERVER}/sales/pl/p1`, 'Link copied to clipboard'],
  ['Copy Link', 'other', `${SERVER}/docks/pl/p1`, 'Link copied to clipboard'],
  ['Copy Text', 'c1', 'as typed', 'Text copied to clipboard'],
])('%s in channel "%s" copies within the press', async (row, channelId, text, bar) => {
  const copied: unknown[] = [];
  vi.spyOn(Clipboard, 'setString').mockImplementation(async (given) => void copied.push(given, window.event?.type));
  await open(await store({ channelId, messageSource: 'as typed' }));
  await button(row).click();
  await expect.element(page.getByText(bar)).toBeVisible();
  expect(copied).toEqual([text, 'click']);
});

test.each([
  ['Copy Text', 'Failed to copy to clipboard'],
  ['Copy Link', 'Failed to copy link to clipboard'],
])('who presses %s is told that the browser refused', async (row, bar) => {
  vi.spyOn(Clipboard, 'setString').mockRejectedValue(new Error('refused'));
  await open(await store());
  await button(row).click();
  await expect.element(page.getByText(bar)).toBeVisible();
});

test('nothing can be copied where the owner of the host forbids it', async () => {
  vi.spyOn(Storage.prototype, 'getItem').mockReturnValue('{"copyAndPasteProtection":"true"}');
  resetManagedConfig();
  onTestFinished(resetManagedConfig);
  await open(await store());
  await expect.poll(rows).toBe('Reply, Follow Message, Mark as Unread, Save, Pin to Channel');
});

test('Follow asks the server in the thread’s team, and offers to undo that', async () => {
  const follow = vi.spyOn(getServer().client, 'updateThreadFollow').mockResolvedValue(OK);
  await open(await store({ channelId: 'other' }));
  await button('Follow Message').click();
  await expect.element(page.getByText('Thread followed')).toBeVisible();
  expect(follow.mock.calls).toEqual([['me', 't2', { threadId: 'p1', following: true }]]);
});

test('the quick reactions begin with the recent ones', async () => {
  const addReaction = vi.spyOn(getServer().client, 'addReaction').mockResolvedValue({} as never);
  await addRecentReaction(SERVER, ['thumbsup', 'grinning']);
  await open(await store());
  const names = () =>
    page
      .getByRole('button', { name: /^:/ })
      .elements()
      .map((emoji) => emoji.ariaLabel)
      .join('');
  await expect.poll(names).toBe(':grinning::+1::smiley::white_check_mark::heart::eyes:');
  await button(':heart:').click();
  await expect.poll(() => addReaction.mock.calls).toEqual([['me', 'p1', 'heart']]);
});

test.each([
  ['Thread', 'markThreadAsUnread', ['me', 't1', { threadId: 'root', postId: 'p1' }]],
  ['Channel', 'markPostAsUnread', ['me', 'p1']],
] as const)('Mark as Unread on the screen "%s" goes to %s', async (sourceScreen, route, values) => {
  const request = vi.spyOn(getServer().client, route).mockReturnValue(new Promise<never>(() => {}));
  await open(await store({ rootId: 'root' }), sourceScreen);
  await button('Mark as Unread').click();
  await expect.poll(() => request.mock.calls).toEqual([values]);
});

test('Edit opens the post’s text', async () => {
  await open(await store({ userId: 'me' }));
  await button('Edit').click();
  await expect.element(page.getByRole('textbox')).toHaveValue('Ahoy');
});

test('a row of several posts has the rights of its last one, and all are deleted once that is confirmed', async () => {
  const { client, database } = getServer();
  const deletePost = vi.spyOn(client, 'deletePost').mockResolvedValue(OK);
  await store({ type: 'system_join_channel' }, 'a');
  await store({ type: 'system_join_channel', userId: 'me' }, 'b');
  const combined = {
    id: 'user-activity-a_b',
    type: 'system_combined_user_activity',
    props: { system_post_ids: ['a', 'b'] },
  };
  await open(combined);
  await expect.poll(rows).toBe('Delete');
  await button('Delete').click();
  expect(deletePost).not.toHaveBeenCalled();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await expect.poll(() => queryPostsById(database, ['a', 'b']).fetch()).toEqual([]);
  expect(deletePost.mock.calls).toEqual([['a'], ['b']]);
});

test('the sheet closes when its post is deleted, and doesn’t stay with nothing to offer', async () => {
  const post = await store();
  await open(post);
  await expect.element(button('Reply')).toBeVisible();
  await save(post.database, prepareAsDeleted(post));
  await closes();
  await open({ id: 'unknown', type: '', props: {} });
  await closes();
  await open(await store({ type: 'system_channel_deleted', userId: 'me', channelId: 'archived' }, 'p2'));
  await closes();
});

test('an app’s row calls it with the post, and its answer becomes a post', async () => {
  const { client, database } = getServer();
  const binding = {
    app_id: 'poll',
    label: 'Make a poll',
    location: 'make',
    icon: 'https://apps.example/poll.png',
    submit: { path: '/make' },
  };
  vi.spyOn(AppsManagerSingleton, 'observeBindings').mockReturnValue(of([binding]));
  const call = vi.spyOn(client, 'executeAppCall').mockResolvedValue({ type: 'ok', text: 'Poll made' });
  await open(await store({ channelId: 'other' }));
  await expect
    .poll(() => button('Make a poll').query()?.querySelector('img')?.getAttribute('src'))
    .toBe('/relay/https/apps.example/poll.png');
  await button('Make a poll').click();
  const messages = async () => (await database.get<PostModel>('Post').query().fetch()).map(({ message }) => message);
  await expect.poll(messages).toContain('Poll made');
  expect(call.mock.lastCall?.[0].context).toMatchObject({
    channel_id: 'other',
    team_id: 't2',
    post_id: 'p1',
    root_id: 'p1',
  });
});
