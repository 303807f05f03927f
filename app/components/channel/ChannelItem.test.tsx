/*
 * Renders channel rows, the threads row and the badge in a browser, with a test server opened
 * before each test and closed after it. The table of cases hands props straight to
 * `ChannelItemView`, while the later row tests write to the server's database and wait for
 * `ChannelItem` and `ThreadsButton` to follow. Stored changes reach the page asynchronously, so
 * those tests poll instead of comparing at once. `textOf` turns icon glyphs into bracketed names,
 * which lets a whole row be compared as one string.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setChannelsWithCalls } from '@/calls/testing/test_calls';
import { Badge } from '@/components/Badge';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import type { GlyphName } from '@/constants/glyphs';
import type { ThreadModel } from '@/database/models/thread';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { getChannelById } from '@/database/queries/channel';
import { newChannel, newPost, newRecord, save } from '@/database/testing/test_database';
import { apiChannel, apiMember, apiTeam, apiUser } from '@/database/testing/test_records';
import type { ApiUser } from '@/types/user';
import { glyphCharacter } from '@/utils/theme/icon_font';
import { ChannelItem } from './ChannelItem';
import { ChannelItemView } from './ChannelItemView';
import { ThreadsButton } from './ThreadsButton';

let server: Awaited<ReturnType<typeof openTestServer>>;
const onPress = vi.fn();

beforeEach(async () => {
  server = await openTestServer();
});
afterEach(async () => {
  // The calls are kept per server address and the viewport belongs to the page, and one test
  // changes both. Resetting them keeps its call icon and tablet width out of the tests that
  // follow.
  setChannelsWithCalls(SERVER, {});
  await page.viewport(390, 844);
  await server.close();
  // `onPress` is shared by the whole file. Without clearing, its calls would add up and
  // `toHaveBeenCalledExactlyOnceWith` would fail from the second case on.
  vi.clearAllMocks();
});

/** Returns the text with the name of each icon in brackets. */
function textOf(container: Element) {
  // Only the icons listed here get a name in brackets. Another glyph stays a raw character, so a
  // case that expects a new icon has to add it.
  const names: GlyphName[] = [
    'archive-outline',
    'pencil-outline',
    'exclamation-thick',
    'globe',
    'lock-outline',
    'phone-in-talk',
    'check-circle',
    'account-outline',
    'circle-multiple-outline-lock',
  ];
  const glyphs = new Map(names.map((name) => [glyphCharacter(name), `[${name}]`]));
  // Spreading splits the string by code point and not by UTF-16 unit, so a glyph or emoji made of
  // two units stays whole for the lookup. No-break spaces become plain ones, so that the expected
  // strings can be typed normally.
  return [...(container.textContent ?? '')]
    .map((char) => glyphs.get(char) ?? char)
    .join('')
    .replaceAll('\u00a0', ' ');
}

// Each case gives changes to the channel, extra props and the expected text. The first three fix
// which icon wins: archived over draft, draft over shared, unsent over draft. A group of five
// shows 4, as the user isn't counted, and has no "~town" although `showChannelName` is set. A
// count of 99 already reads "99+".
test.each([
  ['an archived channel with a draft', { delete_at: 1 }, { hasDraft: true }, '[archive-outline]Town'],
  ['a shared channel with a draft', { shared: true }, { hasDraft: true }, '[pencil-outline]Town'],
  ['a channel with an unsent message and a draft', {}, { hasDraft: true, hasUnsent: true }, '[exclamation-thick]Town'],
  ['a shared private channel', { shared: true, type: 'P' }, {}, '[circle-multiple-outline-lock]Town'],
  ['a private channel with mentions', { type: 'P' }, { mentionsCount: 3 }, '[lock-outline]Town 3'],
  ['a channel with its handle', {}, { showChannelName: true, mentionsCount: 99 }, '[globe]Town ~town 99+'],
  ['a group of five', { type: 'G' }, { membersCount: 5, showChannelName: true }, '4 Town'],
  ['a group whose members aren’t stored', { type: 'G' }, {}, 'Town'],
  ['a message to oneself', { type: 'D', name: 'me__me' }, {}, '[account-outline]Town (you)'],
] as const)('the row of %s', async (_, values, props, text) => {
  const channel = apiChannel('c1', { display_name: 'Town', name: 'town', ...values });
  const row = <ChannelItemView channel={channel} currentUserId="me" onPress={onPress} {...props} />;
  const screen = await render(server.frame(row));
  expect(textOf(screen.container)).toBe(text);
  await userEvent.click(screen.getByRole('button'));
  expect(onPress).toHaveBeenCalledExactlyOnceWith(channel);
});

test('a row shows that it is pressed', async () => {
  const channel = apiChannel('c1', { display_name: 'Town', name: 'town' });
  const screen = await render(server.frame(<ChannelItemView channel={channel} currentUserId="me" onPress={onPress} />));
  const row = screen.getByRole('button');
  const opacity = () => getComputedStyle(row.element()).opacity;
  // The click holds the button down for a second and the poll runs beside it. Awaiting the click
  // first would find the row released, with its opacity on the way back to 1.
  await Promise.all([row.click({ delay: 1000 }), expect.poll(opacity).toBe('0.5')]);
  await expect.poll(opacity).toBe('1');
});

test('a row follows what happens to its channel', async () => {
  const { operator, database } = server;
  const common = { prepareRecordsOnly: false };
  // Stores the membership and the settings from the same object, so a `notify_props` given here
  // reaches the settings that muting is read from.
  const store = async (membership: object) => {
    const channels = [apiChannel('c1', { display_name: 'Town' })];
    const myChannels = [apiMember('c1', { id: 'c1', ...membership })];
    await operator.handleMyChannel({ channels, myChannels, isCRTEnabled: false, ...common });
    await operator.handleMyChannelSettings({ settings: myChannels, ...common });
  };
  await operator.handleTeam({ teams: [apiTeam('t1', { display_name: 'Harbour' })], ...common });
  await operator.handleChannel({ channels: [apiChannel('c1', { display_name: 'Town' })], ...common });
  const channel = await getChannelById(database, 'c1');
  if (!channel) throw new Error('The channel isn’t stored');

  const row = (
    <ChannelItem channel={channel} onPress={onPress} shouldHighlightActive shouldHighlightState showTeamName />
  );
  const { container, getByRole } = await render(server.frame(row));
  const shows = (text: string) => expect.poll(() => textOf(container)).toBe(text);
  // No membership is stored yet, so this also checks that the row falls back to no mentions and
  // not muted.
  await shows('[globe]Town Harbour');
  // The row has a team name and isn't in the tablet layout, so it gets the `withTeam` style. The
  // height holds only under these two conditions.
  expect(getByRole('button').element().clientHeight).toBe(58);

  await store({ mention_count: 2, is_unread: true });
  await shows('[globe]Town Harbour 2');
  // This setting mutes the channel. The count of 2 stays, and only its badge fades.
  await store({ mention_count: 2, is_unread: true, notify_props: { mark_unread: 'mention' } });
  await expect.element(getByRole('button').getByText('2')).toHaveStyle({ opacity: '0.32' });

  const draft = { channel_id: 'c1', root_id: '', update_at: 1 };
  // An empty draft is stored before the call begins. If the mere existence of a draft counted, the
  // awaited text would start with the pencil and not the globe.
  await operator.handleDraft({ drafts: [{ ...draft, message: '', files: [] }], ...common });
  setChannelsWithCalls(SERVER, { c1: true });
  await shows('[globe]Town Harbour 2[phone-in-talk]');
  await operator.handleDraft({ drafts: [{ ...draft, message: 'Hello', files: [] }], ...common });
  await shows('[pencil-outline]Town Harbour 2[phone-in-talk]');

  const isCurrent = () => getByRole('button').element().getAttribute('aria-current');
  await setCurrentChannelId(operator, 'c1');
  // The attribute is "false" even before the change, so a poll would pass at once. The fixed wait
  // gives the new current channel time to reach the row before the check that a narrow window
  // doesn't highlight it.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(isCurrent()).toBe('false');
  // Only the window changes here, so the row has to react to its width without any new data.
  await page.viewport(1024, 768);
  await expect.poll(isCurrent).toBe('true');
});

test('the row of threads says what is new there', async () => {
  const { database } = server;
  const thread = newRecord<ThreadModel>(database, 'Thread', {
    id: 'p1',
    isFollowing: true,
    replyCount: 1,
    unreadReplies: 1,
  });
  await save(database, newChannel(database, 'c1'), newPost(database, 'p1'), thread);
  await server.setConfig({ CollapsedThreads: 'always_on', Version: '9.11.0' });
  await render(server.frame(<ThreadsButton />));
  // Without `exact`, the name "Threads" would also match "Threads, unread", and the last step
  // could pass too early.
  const row = (name: string) => page.getByRole('button', { name, exact: true });
  await expect.element(row('Threads, unread')).toBeVisible();
  // Both changes go to the same record, in this order. At first the unread reply is still there,
  // but the label gives only the mentions; then both counts are 0 and the bare name is left.
  for (const [news, name] of [
    [{ unreadMentions: 2 }, 'Threads, 2 mentions'],
    [{ unreadMentions: 0, unreadReplies: 0 }, 'Threads'],
  ] as const) {
    await save(
      database,
      thread.prepareUpdate((row) => Object.assign(row, news)),
    );
    await expect.element(row(name)).toBeVisible();
  }
});

test('the other member of a direct message is fetched, and seen with picture and status', async () => {
  const ann = apiUser('ann', { status: 'online', props: { customStatus: '{"emoji":"smile"}' } });
  // The promise runs its function at once, so `answer` is the real one before anything calls it.
  // Until then the request stays open, and the row can be checked without the other user.
  let answer = () => {};
  const answered = new Promise<ApiUser[]>((resolve) => {
    answer = () => resolve([ann]);
  });
  server.client.getProfilesByIds = () => answered;
  // Only the current user is stored, so the row starts without a teammate and has to ask the
  // server for `ann`, the half of `ann__me` that isn't `me`.
  await server.operator.handleUsers({ users: [apiUser('me')], prepareRecordsOnly: false });
  await server.setConfig({ EnableCustomUserStatuses: 'true' });
  const channel = apiChannel('c1', { display_name: 'Ann', name: 'ann__me', team_id: '', type: 'D' });
  const { container } = await render(server.frame(<ChannelItem channel={channel} onPress={onPress} />));
  await expect.poll(() => textOf(container)).toBe('[account-outline]Ann');
  answer();
  await expect.poll(() => textOf(container)).toBe('[check-circle]Ann😄');
  expect(container.querySelector('img')?.src).toMatch('/users/ann/image');
  await expect.element(page.getByRole('button', { name: 'Ann, Online' })).toBeVisible();
});

test('a badge keeps its number while it fades out', async () => {
  // A negative value gives a mark of 12 by 12.
  const { container, rerender } = await render(<Badge value={-1} />);
  expect(container.firstElementChild?.getBoundingClientRect()).toMatchObject({ height: 12, width: 12 });
  await rerender(<Badge value={98} />);
  await rerender(<Badge value={0} visible={false} />);
  // Read without polling, as the number must still be there right after the value drops to 0. It
  // goes once the badge has faded, and a later value of 1 must not bring back the 98.
  expect(container.textContent).toBe(' 98');
  await expect.poll(() => container.textContent).toBe('');
  await rerender(<Badge value={1} />);
  expect(container.textContent).toBe(' 1');
});

test('a badge shows its whole number, however narrow the icon that has it', async () => {
  const { container } = await render(
    <div style={{ position: 'relative', width: 24 }}>
      <Badge value={120} />
    </div>,
  );
  // If no element matches, the width defaults to 0 and the next check fails. Equal widths mean
  // that no part of the number overflows.
  const { clientWidth = 0, scrollWidth } = container.querySelector('[dir]') ?? {};
  expect(clientWidth).toBeGreaterThan(20);
  expect(scrollWidth).toBe(clientWidth);
});
