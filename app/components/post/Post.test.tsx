import { ScreenKeyContext } from '@platform/navigation/use_is_in_front';
import { type Random, seededRandom } from '@server/seed/random';
import type { ComponentProps, ReactNode } from 'react';
import { Keyboard, type KeyboardEvent } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { fetchAndSwitchToThread } from '@/actions/remote/thread_switch';
import { testPostRow } from '@/components/testing/test_post_row';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import type { PostModel } from '@/database/models/post';
import type { Model } from '@/database/objects/model';
import { getPostById } from '@/database/queries/post';
import { newChannel, newPost, newRecord, save } from '@/database/testing/test_database';
import { ExtraKeyboardProvider } from '@/hooks/extra_keyboard';
import { usePostRows } from '@/hooks/use_post_rows';
import { openAsBottomSheet } from '@/navigation/navigation';
import { showPermalink } from '@/navigation/permalink';
import { logError } from '@/utils/log';
import { Post, PostView } from './PostView';

vi.mock('@/actions/remote/thread_switch', { spy: true });
vi.mock('@/navigation/navigation', { spy: true });
vi.mock('@/navigation/permalink');
vi.mock('@/utils/log');

type Values = Parameters<typeof newPost>[2];
let server: Awaited<ReturnType<typeof openTestServer>>;
const article = page.getByRole('article');

const record = (table: string, id: string, values = {}) => newRecord(server.database, table, { id, ...values });
const store = (...records: Model[]) => save(server.database, ...records);
const inList = (posts: ReactNode) => server.frame(<ExtraKeyboardProvider>{posts}</ExtraKeyboardProvider>);
const update = (post: PostModel, values: Values) => store(post.prepareUpdate((row) => Object.assign(row, values)));
// biome-ignore lint/performance/useDomNodeTextContent: `innerText` separates boxes by blanks, as they are read.
const text = () => document.body.innerText.replace(/[\s\p{Co}]+/gu, ' ').trim();

beforeEach(async () => {
  server = await openTestServer();
  vi.mocked(fetchAndSwitchToThread).mockResolvedValue({});
  vi.mocked(openAsBottomSheet).mockResolvedValue(undefined);
  const on = [
    'PostPriority',
    'PostAcknowledgements',
    'EnablePostUsernameOverride',
    'EnablePostIconOverride',
    'EnableLinkPreviews',
    'FeatureFlagAppsEnabled',
  ];
  await server.setConfig(Object.fromEntries(on.map((key) => [key, 'true'])));
  const timezone = { useAutomaticTimezone: 'false', manualTimezone: 'Asia/Tokyo' };
  await store(
    record('User', 'me', { username: 'me', locale: 'en', status: 'online', roles: 'system_user', timezone }),
    record('User', 'ann', { username: 'ann', status: 'online' }),
    record('User', 'gus', { username: 'gus', status: 'online', isGuest: true }),
    record('User', 'tide', { username: 'tide', status: 'online', isBot: true }),
    record('Role', 'r1', { name: 'system_user', permissions: ['delete_post', 'manage_public_channel_members'] }),
    newChannel(server.database, 'c1', { type: 'O', teamId: 't1' }),
    newPost(server.database, 'root', { userId: 'gus' }),
  );
});
afterEach(async () => {
  await server.close();
  vi.resetAllMocks();
});

async function show(values: Values, props: Partial<ComponentProps<typeof Post>> = {}) {
  const post = newPost(server.database, 'p1', { userId: 'ann', message: 'Ahoy', ...values });
  await store(post);
  await render(inList(<Post post={post} location="Channel" {...props} />));
  await expect.element(article).toBeVisible();
  return post;
}

const urgent = { metadata: { priority: { priority: 'urgent' } } } as const;

test.each<[string, Values, Partial<ComponentProps<typeof Post>>, string]>([
  ['a guest', { userId: 'gus' }, {}, 'gus GUEST 9:00 AM Ahoy'],
  ['a webhook', { props: { from_webhook: 'true', override_username: 'Tide' } }, {}, 'Tide BOT 9:00 AM Ahoy'],
  ['an automatic reply', { type: 'system_auto_responder' }, {}, 'ann AUTOMATIC REPLY 9:00 AM Ahoy'],
  ['a reply', { rootId: 'root', ...urgent }, {}, "ann 9:00 AM URGENT Commented on gus' message: Ahoy"],
  ['a reply in its thread', { rootId: 'root', ...urgent }, { location: 'Thread' }, 'ann 9:00 AM Ahoy'],
  ['a pinned post', { isPinned: true }, {}, 'Pinned ann 9:00 AM Ahoy'],
  ['one among the pinned', { isPinned: true }, { skipPinnedHeader: true }, 'ann 9:00 AM Ahoy'],
  ['a deleted one', { deleteAt: 1 }, {}, 'ann 9:00 AM (Only visible to you) (message deleted)'],
  ['a note', { type: 'system_ephemeral' }, {}, 'System 9:00 AM (Only visible to you) Ahoy'],
  ['a bot’s note', { type: 'system_ephemeral', userId: 'tide' }, {}, 'tide BOT 9:00 AM (Only visible to you) Ahoy'],
  ['an archiving', { type: 'system_channel_deleted' }, {}, 'System 9:00 AM @ann archived the channel'],
])('the row of %s', async (_, values, props, expected) => {
  await show(values, props);
  expect(text()).toBe(expected);
});

test('of a long header that somebody has set, the beginning shows', async () => {
  await show({ type: 'system_header_change', props: { new_header: 'Tides\n\n'.repeat(50) } });
  await expect.element(page.getByRole('button', { name: 'Show more' })).toBeVisible();
});

test.each(['https://', 'file:///documents/own.png'])(
  'a webhook whose icon is at "%s" gets the glyph',
  async (override_icon_url) => {
    await show({ props: { from_webhook: 'true', override_icon_url } });
    await expect.element(page.getByTestId('post_avatar.webhook')).toHaveTextContent(/\p{Co}/u);
  },
);

test.each([
  ['Bartholomew Featherstone', false],
  ['Bartholomew Featherstonehaugh of Port Harbour and the Western Pontoons', true],
])('beside the time, the name %s takes all the room that is free', async (name, isCut) => {
  await show({ props: { from_webhook: 'true', override_username: name } });
  const partOf = (id: string) => document.querySelector(`[data-testid="${id}"]`) ?? document.body;
  const [shown, time] = [partOf('post_header.display_name'), partOf('post_header.date_time').getBoundingClientRect()];
  const { bottom, right } = partOf('post_header').getBoundingClientRect();
  expect(shown.scrollWidth > shown.clientWidth).toBe(isCut);
  expect(bottom - time.top).toBeLessThan(24); // one line
  expect(right - time.right < 2).toBe(isCut);
});

test('a row follows its post, its thread and the user’s settings', async () => {
  const post = await show({}, { shouldRenderReplyButton: true });
  await update(post, { message: 'Hello', editAt: 1 });
  await store(
    newPost(server.database, 'reply', { rootId: 'p1' }),
    record('Thread', 'p1', { replyCount: 2, unreadReplies: 1 }),
    record('Preference', 'saved', { category: 'flagged_post', name: 'p1', value: 'true' }),
    record('Preference', 'clock', { category: 'display_settings', name: 'use_military_time', value: 'true' }),
  );
  await expect.poll(text).toBe('Saved ann 9:00 1 Hello (edited)');

  await server.setConfig({ CollapsedThreads: 'always_on', Version: '9.0.0' });
  await expect.poll(text).toBe('Saved ann 9:00 Hello (edited) 2 replies Follow');
  await expect.element(page.getByRole('img', { name: 'New replies' })).toBeVisible();
  const follow = vi.spyOn(server.client, 'updateThreadFollow').mockResolvedValue({ status: 'OK' });
  await page.getByRole('button', { name: 'Follow' }).dblClick();
  await expect.element(page.getByRole('button', { name: 'Following' })).toBeVisible();
  expect(follow.mock.calls).toEqual([['me', 't1', { threadId: 'p1', following: true }]]);
});

test.each<[string, Values, string, string]>([
  ['a reply', { rootId: 'root' }, 'Channel', 'thread root, options'],
  ['a post', {}, 'Thread', 'options'],
  ['a pending post', { pendingPostId: 'p1' }, 'Channel', ''],
  ['a deleted post', { deleteAt: 1 }, 'Thread', 'removed'],
  ['a note', { type: 'system_ephemeral' }, 'Search', 'permalink p1'],
  ['another’s joining', { type: 'system_join_channel' }, 'Channel', ''],
  ['one’s own joining', { type: 'system_join_channel', userId: 'me' }, 'Channel', 'options'],
])('a long press and a double tap on %s', async (_, values, location, expected) => {
  const post = await show(values, { location });
  await article.click({ delay: 1000, position: { x: 300, y: 5 } });
  await article.dblClick({ position: { x: 300, y: 5 } });
  await new Promise((resolve) => setTimeout(resolve, 400));
  const effects = async () => [
    ...vi.mocked(fetchAndSwitchToThread).mock.calls.map(([, rootId]) => `thread ${rootId}`),
    ...vi.mocked(showPermalink).mock.calls.map(([, , postId]) => `permalink ${postId}`),
    ...vi.mocked(openAsBottomSheet).mock.calls.map(() => 'options'),
    ...((await getPostById(server.database, 'p1')) ? [] : ['removed']),
  ];
  await expect.poll(async () => (await effects()).join(', ')).toBe(expected);
  for (const [{ props }] of vi.mocked(openAsBottomSheet).mock.calls) {
    expect(props).toEqual({ post, serverUrl: SERVER, showAddReaction: true, sourceScreen: location });
  }
});

test('a picture that the server hasn’t measured shows, but not among unsafe links', async () => {
  const post = await show({ message: '![Tide chart](/tide.png)' });
  const picture = page.getByLabelText('Tide chart');
  await expect.element(picture).toBeVisible();
  await update(post, { props: { unsafe_links: 'true' } });
  await expect.element(picture).not.toBeInTheDocument();
});

test('a tap opens the thread at once, but lets an open keyboard close first', async () => {
  await show({});
  await article.click();
  expect(fetchAndSwitchToThread).toHaveBeenCalledOnce();

  await new Promise((resolve) => setTimeout(resolve, 750)); // or it would count as a double tap
  vi.spyOn(Keyboard, 'isVisible').mockReturnValue(true);
  const listen = vi.spyOn(Keyboard, 'addListener');
  await article.click();
  expect(fetchAndSwitchToThread).toHaveBeenCalledOnce();
  listen.mock.calls.forEach(([, closed]) => void closed({} as KeyboardEvent));
  expect(fetchAndSwitchToThread).toHaveBeenCalledTimes(2);
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(fetchAndSwitchToThread).toHaveBeenCalledTimes(2);
});

test('a post that is tapped on leaving its screen opens nothing', async () => {
  const post = newPost(server.database, 'p1');
  await store(post);
  await render(<ScreenKeyContext value={0}>{inList(<Post post={post} location="Channel" />)}</ScreenKeyContext>);
  await article.click();
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(fetchAndSwitchToThread).not.toHaveBeenCalled();
});

test('a long press on the author’s name opens the options, not the profile', async () => {
  await show({});
  await page.getByTestId('post_header.display_name').click({ delay: 1000 });
  expect(vi.mocked(openAsBottomSheet).mock.calls.map(([{ screen }]) => screen)).toEqual(['PostOptions']);
});

test('a post that fails shows it, and the server’s reason, until another try', async () => {
  const failed = page.getByRole('button', { name: 'Message not sent' });
  const post = await show({ pendingPostId: 'p1' });
  await expect.element(failed).not.toBeInTheDocument();
  await update(post, { props: { failed: true } });
  await expect.element(failed).toBeVisible();
  await update(post, { props: { failed: 'No links to this site' } });
  await expect.element(page.getByText('No links to this site')).toBeVisible();
  await update(post, { props: { failed: false } });
  await expect.element(failed).not.toBeInTheDocument();
});

test('a long message that an edit shortens loses its chevron', async () => {
  const chevron = page.getByRole('button', { name: 'Show more' });
  const post = await show({ message: 'line\n'.repeat(40) });
  await expect.element(chevron).toBeVisible();
  await update(post, { message: 'line\n'.repeat(15) });
  await expect.element(chevron).not.toBeInTheDocument();
});

test('a row that can’t be drawn says so, leaves the others alone, and is drawn when it changes', async () => {
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  const sound = testPostRow(newPost(server.database, 'p1', { message: 'Ahoy' }));
  const broken = Object.assign(testPostRow(sound.post), { files: null });
  const both = (row: typeof sound) =>
    inList([row, sound].map((row, key) => <PostView key={String(key)} row={row} location="Channel" />));
  const screen = await render(both(broken));
  expect(text()).toMatch(/^An error occurred while rendering this text .* Ahoy$/);
  await screen.rerender(both({ ...sound }));
  expect(article.elements()).toHaveLength(2);
  complaints.mockRestore();
});

test('whatever an integration puts into props and metadata, every post is drawn', async () => {
  const random = seededRandom(7);
  const types = ['', '', '', 'system_ephemeral', 'system_header_change', 'system_add_guest_to_chan', 'custom_calls'];
  const posts = Array.from({ length: 300 }, (_, i) =>
    newPost(server.database, `p${i}`, { userId: 'ann', type: types[i % types.length], message: MESSAGE }).prepareUpdate(
      (row) => Object.assign(row, { props: spoil(PROPS, random), metadata: spoil(METADATA, random) }),
    ),
  );
  await store(...posts);
  const screen = await render(inList(<List posts={posts} />));
  await expect.poll(() => screen.container.children.length, { timeout: 30_000 }).toBe(posts.length);
  expect(vi.mocked(logError).mock.calls.filter(([message]) => /drawn|Markdown|posts/.test(String(message)))).toEqual(
    [],
  );
  expect(article.elements()).toHaveLength(posts.length);
});

const List = ({ posts }: { posts: PostModel[] }) =>
  usePostRows(posts)?.map((row) => <PostView key={row.post.id} row={row} location="Channel" />);

const LINK = 'https://harbour.example/a.png';
const MESSAGE = `~dev @ann ![a](${LINK})`;
const option = { text: 'One', value: '1' };
const call = { app_id: 'app', label: 'Go', location: 'go', submit: { path: '/go' } };
const PROPS = {
  from_webhook: 'true',
  override_username: 'Tide',
  override_icon_url: LINK,
  override_icon_emoji: 'anchor',
  new_header: '**new**',
  username: 'ann',
  addedUsername: 'gus',
  channel_mentions: { dev: { display_name: 'Dev', team_name: 'harbour' } },
  add_channel_member: { post_id: 'p', user_ids: ['gus'], usernames: ['gus'], not_in_groups_usernames: ['ann'] },
  app_bindings: [{ ...call, description: 'Text', bindings: [call, { ...call, location: 'menu', bindings: [call] }] }],
  attachments: [
    {
      ...{ color: 'good', pretext: 'Before', title: 'Title', title_link: LINK, text: 'Text', footer: 'End' },
      ...{ author_name: 'Tide', author_icon: LINK, image_url: LINK, thumb_url: LINK },
      fields: [{ title: 'Depth', value: 4, short: true }],
      actions: [
        { id: 'a', name: 'Pick', type: 'select', options: [option] },
        { id: 'b', name: 'Go', type: 'button' },
      ],
    },
  ],
};
const preview = { title: 'Page', url: LINK, description: 'Text', images: [{ url: LINK, width: 4, height: 3 }] };
const METADATA = {
  priority: { priority: 'urgent', requested_ack: true },
  acknowledgements: [{ user_id: 'me', acknowledged_at: 1 }],
  images: { [LINK]: { width: 400, height: 300, format: 'png' } },
  embeds: [{ type: 'any', url: LINK, data: preview }],
};
const KINDS = ['image', 'opengraph', 'message_attachment', 'app_bindings', ''];
const STRANGE: unknown[] = [
  null,
  true,
  -1,
  1e99,
  '',
  'constructor',
  '%',
  [],
  [null],
  [[]],
  {},
  { toString: 1, length: 2 },
];

/** Replaces some parts of a valid value by unexpected ones. */
function spoil(value: unknown, random: Random): unknown {
  const pick = (choices: unknown[]) => choices[Math.floor(random() * choices.length)];
  if (random() < 0.06) return pick(STRANGE);
  if (Array.isArray(value)) return value.map((inner) => spoil(inner, random));
  if (typeof value !== 'object' || !value) return value === 'any' ? pick(KINDS) : value;
  return Object.fromEntries(Object.entries(value).map(([key, inner]) => [key, spoil(inner, random)]));
}
