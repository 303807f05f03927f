/*
 * Runs the channel finder in a browser, on a store and a client that each test controls. The store
 * starts with one channel, Deck; searches for people find nothing, and searches for channels wait
 * in `answers` until the test resolves them. Closing the screen and switching channels are
 * replaced by functions that write to `steps`, which shows whether a result was opened and in what
 * order things happened. `open` renders the screen and returns what the tests type into and look
 * for.
 */
import { ConnectionError } from '@platform/http/connection_error';
import { alertQueue } from '@platform/react_native/alert';
import { View } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import * as switching from '@/actions/remote/channel_switch';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { apiChannel, apiMember, apiTeam, apiUser } from '@/database/testing/test_records';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import * as navigation from '@/navigation/navigation';
import type { ApiChannel } from '@/types/channel';
import { setLogSink } from '@/utils/log';
import { FindChannels } from './FindChannels';

// With `spy`, the modules keep their real functions, and only the two mocked in `beforeEach`
// behave differently.
vi.mock('@/navigation/navigation', { spy: true });
vi.mock('@/actions/remote/channel_switch', { spy: true });

/**
 * The screen reads from the store, so the records have to be written there, not just prepared.
 */
const common = { prepareRecordsOnly: false };
/**
 * What opening a result did, in order. An empty list means that the screen stayed and no channel
 * was switched to.
 */
const steps: string[] = [];
/** Functions that answer the server's searches, by their terms. */
let answers: Record<string, (channels: ApiChannel[]) => void>;
let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  setLogSink(() => {}); // no server answers here
  steps.length = 0;
  answers = {};
  vi.mocked(navigation.dismissModal).mockImplementation(async () => void steps.push('closed'));
  vi.mocked(switching.switchToChannelById).mockImplementation(
    async (_serverUrl, channelId, { skipLastUnread } = {}) => {
      // The flag is part of the text, so a switch without it would read "undefined" and fail the
      // comparison.
      steps.push(`at ${channelId}  ${skipLastUnread}`);
      return {};
    },
  );
  server = await openTestServer();
  const { client, operator } = server;
  client.searchUsers = async () => [];
  // Keeping the resolver lets a test answer late or out of order, and the key alone shows that the
  // request was made. A second search for the same term would replace the first one's resolver.
  client.searchAllChannels = (term) => new Promise((resolve) => (answers[term] = resolve));
  // The user is a member of Deck, so it can be found without the server. Other names in the
  // results come from what a test adds or answers.
  const channels = [apiChannel('c1', { display_name: 'Deck' })];
  const myChannels = [apiMember('c1', { id: 'c1', last_viewed_at: 1 })];
  await operator.handleTeam({ teams: [apiTeam('t1')], ...common });
  await operator.handleMyTeam({ myTeams: [{ id: 't1', roles: '' }], ...common });
  await operator.handleChannel({ channels, ...common });
  await operator.handleMyChannel({ channels, myChannels, isCRTEnabled: false, ...common });
  await operator.handleUsers({ users: [apiUser('me')], ...common });
  await setCurrentTeamId(operator, 't1');
});
afterEach(async () => {
  // The alert queue and the log sink belong to their modules, not to one test, so what is left in
  // them would reach the next.
  alertQueue.reset();
  setLogSink();
  await server.close();
});

/**
 * The height is the room that the whole screen gets; only the last test needs little of it.
 */
async function open({ height = 800 } = {}) {
  const screen = await render(
    server.frame(
      <View style={{ height }}>
        <FindChannels closeButtonId="close" componentId="FindChannels" />
      </View>,
    ),
  );
  const field = screen.getByRole('searchbox');
  await expect.element(field).toBeVisible();
  return {
    screen,
    // `fill` replaces the whole text: "design" after "de" doesn't become "dedesign".
    type: (term: string) => field.fill(term),
    spinner: screen.getByRole('progressbar').first(),
    // Exact, because "Design" would otherwise also match "Design, long ago".
    row: (name: string) => screen.getByRole('button', { name, exact: true }),
  };
}

test('without a term the last channels show; for one, only the newest answer of the server counts', async () => {
  const { screen, type, row, spinner } = await open();
  await expect.element(screen.getByRole('heading', { name: 'RECENT' })).toBeVisible();
  await type('de');
  await expect.poll(() => Object.keys(answers)).toEqual(['de']);
  await expect.element(row('Deck')).toBeVisible();
  await type('design');
  await expect.poll(() => Object.keys(answers)).toEqual(['de', 'design']);
  // The search for "design" has already begun, so this answer is out of date and must be dropped.
  answers.de?.([apiChannel('c2', { display_name: 'Design, long ago' })]);
  // A row that never comes can't be waited for. The pause gives the late answer time to appear, if
  // it were used.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(row('Design, long ago')).not.toBeInTheDocument();
  await expect.element(spinner).toBeVisible();

  answers.design?.([apiChannel('c3', { display_name: 'Design' })]);
  await expect.element(row('Design')).toBeVisible();
  await expect.element(spinner).not.toBeInTheDocument();
  await type('deck '); // phone keyboards add the space
  await expect.element(row('Deck')).toBeVisible();
  await type('');
  await expect.element(row('Deck')).toBeVisible();
});

test('a single letter, which most names have, isn’t looked up on the server if the store has enough', async () => {
  // With Deck, 21 channels now start with "d", which has to be at least `MAX_RESULTS` for the
  // store to have enough.
  const channels = Array.from({ length: 20 }, (_, index) => apiChannel(`d${index}`, { display_name: `Dock ${index}` }));
  const myChannels = channels.map(({ id }) => apiMember(id, { id }));
  await server.operator.handleChannel({ channels, ...common });
  await server.operator.handleMyChannel({ channels, myChannels, isCRTEnabled: false, ...common });
  const people = vi.spyOn(server.client, 'searchUsers');
  const { type } = await open();
  await type('d');
  // People are always asked for, so this call proves that the search for "d" has run, and not
  // merely that it is still delayed.
  await expect.poll(() => people.mock.calls.length).toBe(1);
  await type('do');
  // "do" is longer than one letter and no channel has just that name, so the server is asked in
  // spite of 20 matches. The list holds "do" alone, which shows that "d" was never sent.
  await expect.poll(() => Object.keys(answers)).toEqual(['do']);
});

test('a channel that can’t be joined keeps the screen; one that can opens in its place', async () => {
  const { type, row } = await open();
  await type('yard');
  await expect.poll(() => Object.keys(answers)).toEqual(['yard']);
  answers.yard?.([apiChannel('c2', { display_name: 'Yard' })]);
  // The user isn't a member of Yard, so opening it has to join first, and here that fails.
  server.client.addToChannel = () => Promise.reject(new Error('No room'));
  await expect.element(row('Yard')).toBeVisible();
  // The arrow goes from the field to the first result, and Enter then presses that row.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.poll(() => alertQueue.first()?.message).toBe("We couldn't join the channel Yard.");
  expect(steps).toEqual([]);

  server.client.addToChannel = async (_, id) => apiMember(id);
  server.client.getChannel = async (id) => apiChannel(id, { display_name: 'Yard' });
  await userEvent.click(row('Yard'));
  // The screen has to be closed before the channel is switched to.
  await expect.poll(() => steps).toEqual(['closed', 'at c2  true']);
  expect(switching.switchToChannelById).toHaveBeenCalledWith(SERVER, 'c2', { skipLastUnread: true });
});

test('Enter opens the first result of what was typed, once it is there, unless one has typed on', async () => {
  const { type, row } = await open();
  await type('yar');
  await userEvent.keyboard('{Enter}');
  // The new text withdraws the Enter pressed for "yar"; otherwise Deck would open as soon as it is
  // found.
  await type('de');
  await expect.element(row('Deck')).toBeVisible();
  expect(steps).toEqual([]);

  await type('design'); // the list still has Deck
  await userEvent.keyboard('{Enter}');
  // Deck, left from "de", must not open for this Enter. It has to wait for a result that belongs
  // to "design".
  await expect.poll(() => answers.design).toBeDefined();
  server.client.addToChannel = async (_, id) => apiMember(id);
  server.client.getChannel = async (id) => apiChannel(id, { display_name: 'Design' });
  answers.design?.([apiChannel('c3', { display_name: 'Design' })]);
  await expect.poll(() => steps).toEqual(['closed', 'at c3  true']);
});

test('a search that fails doesn’t say that there is nothing, and is made again once the line is back', async () => {
  // Only the search for people fails. The one for channels answers with an empty list, and the
  // error must still win over the words that nothing was found.
  server.client.searchUsers = () => Promise.reject(new ConnectionError('host', 'There is no connection'));
  const { screen, type, row, spinner } = await open();
  await type('yard');
  await expect.poll(() => Object.keys(answers)).toEqual(['yard']);
  answers.yard?.([]);
  await expect.element(screen.getByRole('heading', { name: 'The server is not reachable' })).toBeVisible();

  server.client.searchUsers = async () => [];
  server.client.searchAllChannels = async () => [apiChannel('c2', { display_name: 'Yard' })];
  // The client can answer by now, but nothing is typed: the signal alone has to start the search
  // again.
  WebsocketManagerSingleton.getConnectedSubject(SERVER).next('connected');
  await expect.element(row('Yard')).toBeVisible();

  server.client.searchAllChannels = () => Promise.reject(new ConnectionError('timeout', 'The server does not answer'));
  await type('deck');
  await expect.element(row('Deck')).toBeVisible(); // the store has it
  // The failed request must have ended before the signal is sent, as a reconnection repeats only a
  // search whose result holds an error.
  await expect.element(spinner).not.toBeInTheDocument();
  server.client.searchAllChannels = async () => [apiChannel('c3', { display_name: 'Deck, long ago' })];
  WebsocketManagerSingleton.getConnectedSubject(SERVER).next('connected'); // told again, for a request that ran out
  await expect.element(row('Deck, long ago')).toBeVisible();
});

test('where there is little room, the words that nothing was found stay below the field', async () => {
  const { screen, type } = await open({ height: 190 }); // of a phone held sideways, with its keyboard open
  await type('zzz');
  await expect.poll(() => answers.zzz).toBeDefined();
  answers.zzz?.([]);
  const words = screen.getByText('No matches found for “zzz”');
  await expect.element(words).toBeVisible();
  // A missing element counts as an empty box at 0. If the picture weren't found, 0 minus the
  // field's bottom edge would be negative, and the check would fail instead of passing by
  // accident.
  const box = (element: Element | null) => element?.getBoundingClientRect() ?? new DOMRect();
  const picture = words.element().closest('[aria-live]')?.querySelector('svg') ?? null;
  await expect
    .poll(() => box(picture).top - box(screen.getByRole('searchbox').element()).bottom)
    .toBeGreaterThanOrEqual(0);
  expect(box(words.element()).bottom).toBeLessThanOrEqual(190);
});
