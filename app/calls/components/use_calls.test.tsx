/*
 * Tests the hooks and observers of calls against a test server with a database. Tests put state in
 * place through the actions on the stores, then read the outcome from a rendered hook or a
 * subscription. The stores outlive a test, so they are reset after each one. What passes through
 * the database or a rendering is polled for, while a subscriber to the stores alone must have its
 * values at once.
 */
import { ConnectionError } from '@platform/http/connection_error';
import { alertQueue } from '@platform/react_native/alert';
import { firstValueFrom, of } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import {
  setCallForChannel,
  setCalls,
  setConfig,
  setHost,
  setRaisedHand,
  setUserMuted,
} from '@/calls/actions/call_state';
import { newCurrentCall, setUserVoiceOn } from '@/calls/actions/current_call';
import { getCurrentCall, resetCallsStores } from '@/calls/state/stores';
import { callIn } from '@/calls/testing/test_calls';
import type { CallSessions } from '@/calls/utils/records';
import { getHandsRaised, getHandsRaisedNames, sortSessions } from '@/calls/utils/sessions';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { newChannel, save } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { getIntlShape } from '@/i18n/messages';
import { observeCurrentSessionsDict, observeIsCallLimitRestricted, observeIsCallsEnabledInChannel } from './observers';
import { useAreCallsEnabled } from './use_calls';
import { useHostControlsAvailable } from './use_host_controls';
import { useTryCallsFunction } from './use_try_calls';

let server: Awaited<ReturnType<typeof openTestServer>>;

// Each test starts as the user 'me', with no call and no channel that has a setting of its own.
beforeEach(async () => {
  server = await openTestServer();
  await setCalls(SERVER, 'me', { calls: {}, enabled: {} });
});
afterEach(async () => {
  resetCallsStores();
  alertQueue.reset();
  vi.restoreAllMocks();
  await server.close();
});

const at = (channelId: string) => ({ serverUrl: SERVER, channelId });
/**
 * The frame provides the contexts that the hooks read, such as the server's URL and its database.
 * The comma in `<Value,>` keeps TSX from reading the type parameter as a tag.
 */
const use = <Value,>(hook: () => Value) => renderHook(hook, { wrapper: ({ children }) => server.frame(children) });
const storeUsers = (...users: ReturnType<typeof apiUser>[]) =>
  server.operator.handleUsers({ users, prepareRecordsOnly: false });

/**
 * Session ids are a user's id with a 1 after it, so 'zoe1' belongs to 'zoe'. `newCurrentCall` is
 * given no sessions; they come with the call that is set for the same channel afterwards.
 */
function joinCallOf(...sessionIds: string[]) {
  newCurrentCall(at('dev'), 'me');
  setCallForChannel(at('dev'), { call: callIn('dev', { sessionIds }) });
}

// A disabled plug-in outweighs everything, and then the channel's own setting outweighs the
// default, both ways. Where the channel has none and the default is false, the version decides:
// 7.5.9 gives false and 7.6.0 gives true.
test.each([
  [false, true, true, '9.0.0', false],
  [true, false, true, '9.0.0', false],
  [true, true, false, '7.5.9', true],
  [true, undefined, false, '7.5.9', false],
  [true, undefined, false, '7.6.0', true],
  [true, undefined, true, '', true],
])(
  'plug-in %s, channel %s, default %s, server %j: calls %s',
  async (pluginEnabled, own, DefaultEnabled, Version, are) => {
    // The version goes into the server's config, the other two into the config of calls. All must
    // be set before the observer is read, since only its first value counts.
    await server.setConfig({ Version });
    setConfig(SERVER, { pluginEnabled, DefaultEnabled });
    setCallForChannel(at('dev'), { enabled: own });
    expect(await firstValueFrom(observeIsCallsEnabledInChannel(server.database, SERVER, of('dev')))).toBe(are);
  },
);

test('an archived channel has no calls', async () => {
  const { database } = server;
  setConfig(SERVER, { pluginEnabled: true, DefaultEnabled: true });
  const channel = newChannel(database, 'dev');
  await save(database, channel);
  const { result } = await use(() => useAreCallsEnabled('dev'));
  // The hook returns false until the database has answered, so waiting for true first proves that
  // the later false comes from archiving.
  await expect.poll(() => result.current).toBe(true);
  await save(
    database,
    channel.prepareUpdate((row) => {
      // Anything but 0 counts as archived, so the time itself doesn't matter.
      row.deleteAt = 1;
    }),
  );
  await expect.poll(() => result.current).toBe(false);
});

test('a call is full by its sessions, and never without a limit', () => {
  const seen: boolean[] = [];
  setCallForChannel(at('dev'), { call: callIn('dev', { sessionIds: ['ann1'] }) });
  const watch = observeIsCallLimitRestricted(SERVER, 'dev').subscribe((info) => seen.push(info.limitRestricted));
  setConfig(SERVER, { MaxCallParticipants: 2 });
  setUserMuted(at('dev'), { sessionId: 'ann1', muted: false });
  setCallForChannel(at('dev'), { call: callIn('dev', { sessionIds: ['ann1', 'ann2'] }) });
  watch.unsubscribe();
  // Four steps give three values: one session without a limit, one of two, then two of two, which
  // is full. Unmuting changes neither the count nor the limit, so it adds none.
  expect(seen).toEqual([false, false, true]);
});

test('participants get their users and their order, and aren’t told anew for who speaks', async () => {
  const names = ['zoe', 'eve', 'me', 'bob', 'dan', 'ann'];
  // 'zoe' is left out here and stored only after subscribing, to show that a user who arrives late
  // is still joined to their session.
  await storeUsers(...names.slice(1).map((username) => apiUser(username, { username })));
  joinCallOf(...names.map((name) => `${name}1`));
  const seen: CallSessions[] = [];
  const watch = observeCurrentSessionsDict().subscribe((sessions) => seen.push(sessions));
  await storeUsers(apiUser('zoe', { username: 'zoe' }));
  await expect.poll(() => seen.at(-1)?.zoe1?.userModel?.username).toBe('zoe');

  // Forgets the values so far, so that the next expectation sees only what the voice causes.
  seen.length = 0;
  setUserVoiceOn(at('dev'), 'eve1', true);
  expect(seen).toEqual([]);
  setUserMuted(at('dev'), { sessionId: 'eve1', muted: false });
  setRaisedHand(at('dev'), { sessionId: 'dan1', raisedHand: 8 });
  setRaisedHand(at('dev'), { sessionId: 'me1', raisedHand: 9 });
  watch.unsubscribe();
  const sessions = seen.at(-1) ?? {};
  // The presenter comes first, then raised hands by time (dan at 8, me at 9), then eve, who is
  // unmuted, and then the others by name.
  expect(
    sortSessions('en', '', { sessions, presenterId: 'zoe1' })
      .map(({ userId }) => userId)
      .join(),
  ).toBe('zoe,dan,me,eve,ann,bob');
  expect(
    getHandsRaisedNames(getHandsRaised(sessions), 'me1', {
      locale: 'en',
      teammateNameDisplay: '',
      intl: getIntlShape('en'),
    }),
  ).toEqual(['dan', 'You']);
  // The users are joined to what the observer emits, and the sessions in the store stay without
  // them.
  expect(getCurrentCall()?.sessions.zoe1).not.toHaveProperty('userModel');
});

test('host controls are for the host and for admins, where the server allows them', async () => {
  await storeUsers(apiUser('me'));
  setConfig(SERVER, { HostControlsAllowed: true });
  joinCallOf('me1');
  const { result } = await use(useHostControlsAvailable);
  // The steps build on each other: 'me' is no longer the host when the admin role arrives, so the
  // third result comes from the role alone. The last shows that the server's setting binds admins
  // too.
  const steps: [() => unknown, boolean][] = [
    [() => setHost(at('dev'), 'me'), true],
    [() => setHost(at('dev'), 'ann'), false],
    [() => storeUsers(apiUser('me', { roles: 'system_admin', update_at: 99 })), true],
    [() => setConfig(SERVER, { HostControlsAllowed: false }), false],
  ];
  for (const [step, isAvailable] of steps) {
    await step();
    await expect.poll(() => result.current).toBe(isAvailable);
  }
});

test('an action waits for a plug-in that answers, and its label says when none did', async () => {
  const action = vi.fn();
  // The first press finds no plug-in and every later one finds it, so the second must both clear
  // the label and run the action.
  vi.spyOn(server.client, 'getEnabled').mockResolvedValueOnce(false).mockResolvedValue(true);
  const { result, act } = await use(() => useTryCallsFunction(action));
  await act(result.current[0]);
  expect([alertQueue.first()?.title, result.current[1]]).toEqual(['Calls is not enabled', ' (Not available)']);
  expect(action).not.toHaveBeenCalled();
  await act(result.current[0]);
  expect(result.current[1]).toBe('');
  expect(action).toHaveBeenCalledOnce();
});

test.each([
  ['can’t be reached', () => Promise.reject(new ConnectionError('host', 'There is no connection'))],
  ['has failed', async () => ({ ok: false, code: 503, headers: {} })],
])('when the server %s, nobody is told that it has no calls', async (_, answer) => {
  // Replaces the request beneath `getEnabled`, so the client's own handling of a rejection and of
  // a 503 is tested too.
  vi.spyOn(server.client.apiClient, 'get').mockImplementation(answer);
  const { result, act } = await use(() => useTryCallsFunction(vi.fn()));
  await act(result.current[0]);
  expect([alertQueue.first()?.message, result.current[1]]).toEqual(['Cannot connect to the server.', '']);
});
