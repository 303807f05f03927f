/*
 * Exercises joining a call through `leaveAndJoinWithAlert` and `joinOfferedCall`, then the same
 * flow reached through the text of a `/call` command. The store, the call state and the alert
 * queue run for real, while the modules for permissions, ringtone, joining and server requests are
 * mocked, so a test decides what the browser or the server answers. Tests put calls into the state
 * with `run` or `beIn`, start a join, and read the outcome from its result, the mocks, the call
 * stores and the queue. Because questions appear only after database reads, a join that asks
 * something has to be started without awaiting it, then answered, then awaited.
 */
import { request } from '@platform/permissions/permissions';
import { alertQueue } from '@platform/react_native/alert';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { openTestStore, serverUrl } from '@/actions/testing/test_store';
import { getGlobalCallsState, getIncomingCalls, resetCallsStores } from '@/calls/state/stores';
import { callIn } from '@/calls/testing/test_calls';
import { type Call, callKey } from '@/calls/utils/records';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { newChannel, save } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { getIntlShape } from '@/i18n/messages';
import { handleCallsSlashCommand } from './call_command';
import { callEnded, setCallForChannel, setCalls, setChannelEnabled, setConfig } from './call_state';
import { newCurrentCall } from './current_call';
import { forgetServerCalls, processIncomingCalls } from './incoming_calls';
import { joinCall, leaveCall, unmuteMyself } from './join';
import { giveUpOfferedCall, joinOfferedCall, leaveAndJoinWithAlert } from './join_flow';
import { dismissIncomingCall, endCall, startCallRecording, stopCallRecording } from './requests';

// Vitest hoists these calls above the imports, so `join_flow` and `call_command` receive the
// mocked functions too.
vi.mock('@platform/calls/ringtone');
vi.mock('@platform/permissions/permissions');
vi.mock('./join');
vi.mock('./requests');

const intl = getIntlShape('en');
const at = (channelId: string) => ({ serverUrl, channelId });
let store: Awaited<ReturnType<typeof openTestStore>>;

// Runs before each test because `afterEach` clears the stores and the mocks' behaviour. Calls may
// be started by anybody here, and tests of refusals narrow that themselves.
beforeEach(async () => {
  store = await openTestStore();
  const { database } = store;
  await save(
    database,
    newChannel(database, 'dev', { type: 'O', displayName: 'Dev' }),
    newChannel(database, 'ops', { type: 'O', displayName: 'Ops' }),
    newChannel(database, 'direct', { type: 'D', name: 'ann__me', displayName: 'Ann' }),
  );
  setConfig(serverUrl, { DefaultEnabled: true, EnableRinging: true });
  await setCalls(serverUrl, 'me', { calls: {}, enabled: {} });
  vi.mocked(request).mockResolvedValue('granted');
  // Any returned `data` counts as a successful join. Without this default the mock would return
  // undefined, and `doJoinCall` couldn't destructure it.
  vi.mocked(joinCall).mockImplementation(async ({ channelId }) => ({ data: channelId }));
});

afterEach(() => {
  resetCallsStores();
  alertQueue.reset();
  vi.resetAllMocks();
});

const storeUser = (user: ReturnType<typeof apiUser>) =>
  store.operator.handleUsers({ users: [user], prepareRecordsOnly: false });
const becomeAdmin = () => storeUser(apiUser('me', { roles: 'system_admin', update_at: 9 }));

/**
 * Puts a running call with two sessions into the channel, replacing one that is there. From then
 * on `leaveAndJoinWithAlert` sees a call to join rather than one to start.
 */
function run(channelId: string, values: Partial<Call> = {}) {
  const call = callIn(channelId, { sessionIds: ['ann1', 'bob1'], values });
  setCallForChannel(at(channelId), { call });
  return call;
}

function beIn(channelId: string, values: Partial<Call> = {}) {
  run(channelId, values);
  newCurrentCall(at(channelId), 'me');
}

/**
 * Polls, since a question comes up only after asynchronous reads. It looks at the first alert
 * without taking it off the queue.
 */
const nextAlert = () => vi.waitUntil(() => alertQueue.first(), { timeout: 15_000 });

/** Presses a button of the next alert, and returns the alert's question. */
async function answer(text: string) {
  const alert = await nextAlert();
  const button = alert.buttons.find((button) => button.text === text);
  // Fails with the alert's title, since otherwise a wrong label would leave the join waiting for
  // an answer.
  if (!button) throw new Error(`"${alert.title}" has no button "${text}"`);
  alertQueue.answer(alert, button);
  return alert.message;
}

describe('joining', () => {
  test.each([
    ['anybody, a new one', () => {}, false],
    ['an admin', becomeAdmin, true],
    ['in a channel that allows them', () => setChannelEnabled(at('dev'), true), true],
    ['one that runs', () => run('dev'), true],
  ])('where calls are in test mode: %s', async (_, prepare, mayJoin) => {
    // With the default off, `mayStartCall` needs an admin or an enabled channel. The last case
    // passes without either, because a call that runs makes `newCall` false and skips the check.
    setConfig(serverUrl, { DefaultEnabled: false });
    await prepare();
    expect(await leaveAndJoinWithAlert(intl, at('dev'))).toBe(mayJoin);
    expect(joinCall).toHaveBeenCalledTimes(Number(mayJoin));
    expect(alertQueue.first()?.title).toBe(mayJoin ? undefined : 'Calls is not currently enabled');
    // "dev" is an open channel, and only direct and group messages open the microphone on joining.
    expect(unmuteMyself).not.toHaveBeenCalled();
  });

  test('answering a direct call ends its ringing at once and everywhere, and opens the microphone', async () => {
    await storeUser(apiUser('me', { notify_props: { calls_desktop_sound: 'true' }, update_at: 9 }));
    await processIncomingCalls(serverUrl, [run('direct')]);
    // Ringing has to be under way first, or the check inside `request` below would pass without
    // proving anything.
    await expect.poll(() => getIncomingCalls().currentRingingCallId).toBe(callKey(serverUrl, 'direct call'));
    // The check sits inside the permission request because ringing must stop before the browser's
    // question, not after its answer. If it fails, the rejection travels through the awaited join
    // and fails the test.
    vi.mocked(request).mockImplementation(async () => {
      expect(getIncomingCalls().currentRingingCallId).toBeUndefined();
      return 'granted';
    });
    await leaveAndJoinWithAlert(intl, at('direct'));
    expect(getIncomingCalls().incomingCalls).toEqual([]);
    expect(dismissIncomingCall).toHaveBeenCalledWith(serverUrl, 'direct');
    expect(unmuteMyself).toHaveBeenCalledOnce();
  });

  test('without a microphone one joins to listen', async () => {
    vi.mocked(request).mockResolvedValue('blocked');
    expect(await leaveAndJoinWithAlert(intl, at('dev'))).toBe(true);
    expect(vi.mocked(joinCall).mock.lastCall?.[1].hasMicPermission).toBe(false);
  });

  test('who gives up while the browser asks for the microphone doesn’t join', async () => {
    const given = new AbortController();
    vi.mocked(request).mockImplementation(async (permission) => {
      // No call runs in "dev", so the join doesn't go through `joinWhile`. What stops it is the
      // look at `givenUp` right after the microphone's answer.
      if (permission === 'microphone') given.abort();
      return 'granted';
    });
    const options = { ...at('dev'), givenUp: given.signal };
    expect(await leaveAndJoinWithAlert(intl, options)).toBe(false);
    expect(joinCall).not.toHaveBeenCalled();
  });

  test.each([
    ['a call that ends', () => callEnded(at('direct')), 'Call ended'],
    ['a call that the user gives up', giveUpOfferedCall, undefined],
    ['a call of a server that the user logs out of', () => forgetServerCalls(serverUrl), undefined],
  ])('%s while the server owes an answer is no longer being joined', async (_, happen, title) => {
    // With a call in the state, `joinOfferedCall` goes straight to the join and needn't load the
    // call from the server.
    run('direct');
    vi.mocked(joinCall).mockImplementation(() => {
      happen();
      // Never settles, so the await below can only end because `joinWhile` races the join against
      // its abort signal.
      return new Promise(() => {});
    });
    await joinOfferedCall(intl, at('direct'));
    expect(getGlobalCallsState().joining).toBeNull();
    // The join gets a signal combined from the outer and inner `joinWhile`. An ended call aborts
    // the inner one, and clearing `joining` aborts the outer one; either way `joinCall` learns of
    // it.
    expect(vi.mocked(joinCall).mock.lastCall?.[1].givenUp?.aborted).toBe(true);
    expect(alertQueue.first()?.title).toBe(title);
  });

  test.each([
    ['fails', async () => ({ error: new Error('call is full') })],
    [
      'is given up',
      async () => {
        giveUpOfferedCall();
        return {};
      },
    ],
  ])('who has called while one was joining an offered call rings when that %s', async (_, end) => {
    await storeUser(apiUser('me', { notify_props: { calls_desktop_sound: 'true' }, update_at: 9 }));
    run('dev');
    vi.mocked(joinCall).mockImplementation(async () => {
      // The second call arrives while `joining` is still set. It rings only later, when the
      // `finally` of `joinOfferedCall` calls `ringForWaitingCalls`.
      await processIncomingCalls(serverUrl, [run('direct')]);
      return end();
    });
    await joinOfferedCall(intl, { serverUrl, channelId: 'dev' });
    await expect.poll(() => getIncomingCalls().currentRingingCallId).toBe(callKey(serverUrl, 'direct call'));
  });

  // An error without a message falls back to "See server logs", and one that carries its own
  // `intl` text is shown without the "Error: " prefix. A result with neither data nor error fails
  // silently.
  test.each([
    [{ error: new Error('call is full') }, 'Error: call is full'],
    [{ error: new Error() }, 'Error: See server logs'],
    [
      { error: Object.assign(new Error('closed'), { intl: { id: 'own', defaultMessage: 'Try again.' } }) },
      'Try again.',
    ],
    [{}, undefined],
  ])('a join that ends with %o says %s, and unmutes nobody', async (result, message) => {
    vi.mocked(joinCall).mockResolvedValue(result);
    // A direct channel with the microphone granted would be unmuted after a successful join, so
    // the last check really depends on the failure.
    expect(await leaveAndJoinWithAlert(intl, at('direct'))).toBe(false);
    expect(alertQueue.first()?.message).toBe(message);
    expect(unmuteMyself).not.toHaveBeenCalled();
  });

  test('who is in another call is asked, once for two presses, and the channel is being joined until they answer', async () => {
    beIn('ops');
    expect(await leaveAndJoinWithAlert(intl, at('ops'))).toBe(true); // has joined, and isn't asked
    run('dev');
    const presses = [joinOfferedCall(intl, at('dev')), joinOfferedCall(intl, at('dev'))];
    // The second press returns at once because `joining` already is this place, while the first
    // still waits for the alert.
    await presses[1];
    expect(getGlobalCallsState().joining).toEqual(at('dev'));
    const question = await nextAlert();
    // Both names keep their "~" since these are open channels. Further down "Ann" has lost it, as
    // people are named without one.
    expect(question.message).toMatch(/call in ~Ops\..* join the call in ~Dev\?$/);
    // Dismissing has to count as Cancel, or the promise in `confirmSwitch` would stay open and
    // `joining` would never be cleared.
    alertQueue.dismiss(question); // as Escape and the back button do
    await presses[0];
    expect(getGlobalCallsState().joining).toBeNull();
    expect(joinCall).not.toHaveBeenCalled();

    const joined = leaveAndJoinWithAlert(intl, at('direct'));
    expect(await answer('Leave & Join')).toMatch(/call in ~Ops\..* start a new call in Ann\?$/);
    expect(await joined).toBe(true);
  });

  test('who would change to another server’s call is told which is which: both channels may have the same name', async () => {
    const elsewhere = 'https://b.example';
    // Both servers share one store, so "direct" can be read under the second address as well. The
    // entry is taken out again at the end, since resetting the calls stores doesn't cover it.
    DatabaseManagerSingleton.serverDatabases[elsewhere] = store;
    newCurrentCall({ serverUrl: elsewhere, channelId: 'direct' }, 'me');
    const joined = leaveAndJoinWithAlert(intl, at('dev'));
    expect(await answer('Cancel')).toMatch(/call in Ann \(https:\/\/b.*call in ~Dev \(https:\/\/a/);
    expect(await joined).toBe(false);
    delete DatabaseManagerSingleton.serverDatabases[elsewhere];
  });
});

describe('"/call"', () => {
  const command = (text: string, channelId = 'dev') =>
    handleCallsSlashCommand(serverUrl, intl, {
      text,
      channelId,
      channelType: channelId === 'direct' ? 'D' : 'O',
      rootId: 'root',
    });
  // An `end_at` of 0 means that the recording still runs; the last refusal below sets it to 3 to
  // have one that is over.
  const recState = { init_at: 1, start_at: 2, end_at: 0 };

  test.each(['/call', '/calls start', '/call  start', '/call link', '/call recording', '/call recording on'])(
    '%j is the server’s',
    async (text) => {
      // Being in the call rules out "not connected" as a reason, so what is left to the server
      // depends on the words alone. Even a second space before "start" is enough.
      beIn('dev');
      expect(await command(text)).toEqual({ handled: false });
    },
  );

  test.each([
    ['start', () => run('dev'), 'already ongoing'],
    ['join', () => setConfig(serverUrl, { GroupCallsAllowed: false }), 'only available in DM'],
    ['leave', () => beIn('ops'), 'not connected'],
    ['recording start', () => beIn('ops'), 'not connected'],
    ['recording start', () => beIn('dev'), 'permissions to start'],
    ['recording start', () => beIn('dev', { hostId: 'me', recState }), 'already in progress'],
    ['recording stop', () => beIn('dev', { recState }), 'permissions to stop'],
    ['recording stop', () => beIn('dev', { hostId: 'me', recState: { ...recState, end_at: 3 } }), 'No recording'],
  ])('%s is refused (%#)', async (words, prepare, reason) => {
    prepare();
    expect(await command(`/call ${words}`)).toEqual({ error: expect.stringContaining(reason) });
    // A refusal must come before any action, not merely be reported alongside one.
    for (const action of [joinCall, leaveCall, startCallRecording, stopCallRecording]) {
      expect(action).not.toHaveBeenCalled();
    }
  });

  test('starts a call with a title in a thread, also where only direct calls are allowed', async () => {
    setConfig(serverUrl, { GroupCallsAllowed: false });
    expect(await command('/call start Tide tables', 'direct')).toEqual({ handled: true });
    // `doJoinCall` keeps `isDMorGM` and `newCall` to itself and passes on the remaining options,
    // which is how title and thread get here.
    expect(joinCall).toHaveBeenCalledWith(at('direct'), {
      myUserId: 'me',
      hasMicPermission: true,
      intl,
      title: 'Tide tables',
      rootId: 'root',
    });
  });

  test('tells the host of a recording that didn’t start', async () => {
    beIn('dev', { hostId: 'me' });
    vi.mocked(startCallRecording).mockResolvedValue({ error: new Error('no recorder') });
    await command('/call recording start');
    expect(alertQueue.first()?.message).toBe('no recorder');
  });

  test('ends a call only for its host or an admin, and only when they say so', async () => {
    run('dev');
    await command('/call end');
    expect(await answer('OK')).toContain("don't have permission");

    // Replaces the call by one that the user hosts, so the command now asks for confirmation. The
    // number in the question comes from the two sessions that `run` adds.
    run('dev', { hostId: 'me' });
    await command('/call end');
    const question = await nextAlert();
    expect(question.message).toContain('2 participants in Dev');
    alertQueue.dismiss(question);
    expect(endCall).not.toHaveBeenCalled();

    // This call isn't hosted by the user, so the right to end it comes from the admin role.
    await Promise.all([becomeAdmin(), storeUser(apiUser('ann'))]);
    run('direct');
    vi.mocked(endCall).mockResolvedValue({ error: new Error('offline') });
    await command('/call end', 'direct');
    expect(await answer('End call')).toContain('a call with ann?');
    // The failed request raises a second alert after the question, and `answer` waits for that one
    // in turn.
    expect(await answer('OK')).toBe('offline');
  });
});
