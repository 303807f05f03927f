import { DeviceEventEmitter, View } from 'react-native';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { showUnreadChannelsOnly } from '@/actions/local/channel';
import { setTeamLoading } from '@/actions/remote/load_channels';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { Events } from '@/constants';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { getCurrentChannelId } from '@/database/queries/system';
import { newPost, save } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { storeCategories, storeChannels, storeTeams } from '@/screens/testing/test_sidebar';
import { Categories } from './Categories';

vi.mock('@/utils/log'); // no server answers here

let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  server = await openTestServer();
  await storeTeams(server, ['t1']);
});
afterEach(async () => {
  await page.viewport(390, 844);
  WebsocketManagerSingleton.reset();
  await server.close();
});

const muted = { mark_unread: 'mention' } as const;

const prefer = (name: string, value: string) =>
  server.operator.handlePreferences({
    preferences: [{ category: 'sidebar_settings', name, user_id: 'me', value }],
    prepareRecordsOnly: false,
  });

async function open() {
  const { container } = await render(
    server.frame(
      <View style={{ height: 600 }}>
        <Categories />
      </View>,
    ),
  );
  /** The texts of headings and rows from top to bottom, without icons. */
  const texts = () =>
    [...container.querySelectorAll('button, h2:not(:has(button))')]
      .filter((element) => !element.closest('[inert]'))
      .map((element) => ({ top: element.getBoundingClientRect().top, text: textOf(element) }))
      .sort((one, other) => one.top - other.top)
      .map(({ text }) => text);
  return { container, texts, shows: (...rows: string[]) => expect.poll(texts).toEqual(rows) };
}

/** The texts in an element, with blanks between them. */
const textOf = (element: Element) =>
  (element.childElementCount ? [...element.children] : [element])
    .map(({ textContent }) =>
      textContent
        .replaceAll(/[^\w\s]/g, '')
        .replaceAll('\u00a0', ' ')
        .trim(),
    )
    .filter(Boolean)
    .join(' ');

test('categories stand in the user’s order, and what is unread or unsent shows though it was closed', async () => {
  await storeCategories(server, [
    { id: 'favorites', type: 'favorites' },
    { id: 'Docks', channel_ids: ['c1', 'c2', 'c3', 'c4'] },
    { id: 'dms', type: 'direct_messages', channel_ids: ['c5'] },
  ]);
  await storeChannels(
    server,
    ['c1', { display_name: 'Quay 10' }],
    ['c2', { display_name: 'Quay 2' }, { mention_count: 2 }],
    ['c3', { display_name: 'Anchor', total_msg_count: 1 }, { notify_props: muted }],
    ['c4', { display_name: 'Old', delete_at: 5 }],
    ['c5', { display_name: 'Ada', type: 'D', name: 'ada__me' }],
  );
  const { shows } = await open();
  await shows('Docks', 'Quay 2 2', 'Quay 10', 'Anchor', 'Direct messages');
  await userEvent.click(page.getByRole('button', { name: 'Docks' }));
  await shows('Docks', 'Quay 2 2', 'Direct messages');
  const unsentIn = (channelId: string) =>
    newPost(server.database, `me:${channelId}`, {
      channelId,
      pendingPostId: `me:${channelId}`,
      props: { failed: true },
    });
  await save(server.database, unsentIn('c1'), unsentIn('c5'));
  await shows('Docks', 'Quay 2 2', 'Quay 10', 'Direct messages', 'Ada');
  await expect.element(page.getByRole('button', { name: 'Quay 10, Message not sent' })).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'Docks' }));
  await shows('Docks', 'Quay 2 2', 'Quay 10', 'Anchor', 'Direct messages', 'Ada');
});

test('unread channels stand alone by the filter, but for those with an unsent message, or on top by the user’s choice', async () => {
  await storeCategories(server, [{ id: 'Docks', channel_ids: ['c1', 'c2', 'c3', 'c4'] }]);
  await storeChannels(
    server,
    ['c1', { display_name: 'Read' }],
    ['c2', { display_name: 'Later', total_msg_count: 1 }],
    ['c3', { display_name: 'Muted' }, { mention_count: 1, notify_props: muted }],
    ['c4', { display_name: 'Mention' }, { mention_count: 3 }],
  );
  const { shows } = await open();
  await showUnreadChannelsOnly(SERVER, { onlyUnreads: true });
  await shows('Unreads', 'Mention 3', 'Later', 'Muted 1');
  await prefer('show_unread_section', 'true');
  await shows('Unreads', 'Mention 3', 'Later', 'Muted 1', 'Docks', 'Read');

  await prefer('show_unread_section', 'false');
  const read = { last_post_at: 10 };
  await storeChannels(server, ['c2', read], ['c3', read], ['c4', read]);
  await shows('No more unreads', 'Show all');
  const unsent = { channelId: 'c1', pendingPostId: 'me:1', props: { failed: true } };
  const post = newPost(server.database, 'me:1', unsent);
  await save(server.database, post);
  await shows('Unreads', 'Read');
  await save(server.database, post.prepareDestroyPermanently());
  await userEvent.click(page.getByRole('button', { name: 'Show all' }));
  await expect.element(page.getByRole('button', { name: 'Docks' })).toBeVisible();
});

test('of many channels only those in view are drawn', async () => {
  const ids = Array.from({ length: 300 }, (_, at) => `c${at}`);
  await storeCategories(server, [{ id: 'Docks', channel_ids: ids }, { id: 'Below' }]);
  await storeChannels(server, ...ids.map((id): [string] => [id]));
  const { container, texts } = await open();
  await expect.poll(() => texts()[1]).toBe('c0');
  expect(texts().length).toBeLessThan(60);
  const list = container.querySelector('[data-testid="channel_list.categories"]');
  const scroll = () => {
    list?.scrollBy(0, list.scrollTop ? -1 : 300 * 40); // on a busy machine the list hears only a later move
    return texts().slice(-2);
  };
  await expect.poll(scroll).toEqual(['c299', 'Below']);
  expect(texts().length).toBeLessThan(60);
});

test('rows and headings grow with their text', async () => {
  const { style } = document.documentElement;
  onTestFinished(() => void style.removeProperty('font-size'));
  await storeCategories(server, [{ id: 'Docks', channel_ids: ['c1', 'c2'] }, { id: 'Below' }]);
  await storeChannels(server, ['c1'], ['c2']);
  const { container, shows } = await open();
  await shows('Docks', 'c1', 'c2', 'Below');
  style.fontSize = '200%';
  const places = () => {
    const boxes = [...container.querySelectorAll('button')].map((row) => row.getBoundingClientRect());
    return boxes.map(({ top, height }) => `${height} at ${top - (boxes[0]?.top ?? 0)}`);
  };
  await expect.poll(places).toEqual(['88 at 0', '80 at 88', '80 at 168', '88 at 248']);
});

test('on a tablet the open channel is marked, even an archived one', async () => {
  await page.viewport(1024, 768);
  await storeCategories(server, [{ id: 'Docks', channel_ids: ['c1', 'c2'] }]);
  await storeChannels(server, ['c1', { display_name: 'Old', delete_at: 5 }], ['c2', { display_name: 'New' }]);
  await setCurrentChannelId(server.operator, 'c1');
  const { container, shows } = await open();
  const current = () => [...container.querySelectorAll('[aria-current=true]')].map(textOf).join();
  await shows('Docks', 'New', 'Old');
  expect(current()).toBe('Old');
  await userEvent.click(page.getByRole('button', { name: 'New' }));
  await shows('Docks', 'New');
  await expect.poll(() => getCurrentChannelId(server.database)).toBe('c2');
  await expect.poll(current).toBe('New');
  DeviceEventEmitter.emit(Events.ACTIVE_SCREEN, 'Thread');
  await expect.poll(current).toBe('');
});

test('while the store catches up, the list changes in one move', async () => {
  await storeCategories(server, [{ id: 'Docks', channel_ids: ['c1', 'c2', 'c3'] }]);
  await storeChannels(server, ['c1', { display_name: 'One' }]);
  const { container, shows, texts } = await open();
  await shows('Docks', 'One');
  const seen = new Set<string>();
  const observer = new MutationObserver(() => seen.add(texts().join(' ')));
  observer.observe(container, { childList: true, subtree: true });
  setTeamLoading(SERVER, true);
  await storeChannels(server, ['c2', { display_name: 'Two' }]);
  await new Promise((resolve) => setTimeout(resolve, 100));
  await storeChannels(server, ['c3', { display_name: 'Three' }]);
  setTeamLoading(SERVER, false);
  await shows('Docks', 'One', 'Three', 'Two');
  expect([...seen]).toEqual(['Docks One Three Two']);
});

test('a team without categories is loaded again at a press, unless it still loads', async () => {
  await storeChannels(server, ['c1']);
  await open();
  const error = page.getByRole('heading', { name: "Couldn't load categories for Harbour" });
  await expect.element(error).toBeVisible();
  setTeamLoading(SERVER, true);
  await expect.element(error).not.toBeInTheDocument();
  setTeamLoading(SERVER, false);
  let fail = (_error: Error) => {};
  server.client.getMyPreferences = () =>
    new Promise((_, reject) => {
      fail = reject;
    });
  await userEvent.click(page.getByRole('button', { name: 'Retry' }));
  await expect.element(error).not.toBeInTheDocument();
  fail(new Error('no answer'));
  await expect.element(error).toBeVisible();
});

test.each<[string, () => unknown]>([
  ['the list grows', () => storeChannels(server, ['c1'])],
  ['the connection is back', () => WebsocketManagerSingleton.getConnectedSubject(SERVER).next('connected')],
])('a direct message whose person couldn’t be fetched gets its name when %s', async (_when, happen) => {
  await server.operator.handleUsers({ users: [apiUser('me')], prepareRecordsOnly: false });
  const ask = vi.fn().mockRejectedValue(new Error('No line'));
  server.client.getProfilesByIds = ask;
  await storeCategories(server, [{ id: 'Docks', channel_ids: ['c1', 'd1'] }]);
  await storeChannels(server, [
    'd1',
    { type: 'D', team_id: '', name: 'me__pia', display_name: '', total_msg_count: 1 },
  ]);
  const { texts } = await open();
  await expect.poll(() => ask.mock.settledResults[0]).toMatchObject({ type: 'rejected' });
  ask.mockResolvedValue([apiUser('pia')]);
  await happen();
  await expect.poll(() => texts().join()).toContain('pia');
});
