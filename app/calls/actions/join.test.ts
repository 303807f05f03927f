/*
 * Exercises joining and leaving calls against a test server, with fake peers and microphones, and
 * with Ann as a second user who sees what the server knows. A test starts a join with `begin`, or
 * with `join`, which also lets the new peer connect. It then compares the app's current call, the
 * session on the server and the state of the fake media. Tests about timing hold back one answer
 * with `hold`, act while the join waits for it, and then release it. The joins and stores are
 * module state that outlives a test, so every call is left after each one.
 */
import { Navigation } from '@platform/navigation/navigation';
import { relaySocket } from '@platform/websocket/relay_socket';
import { PlainCaller } from '@server/testing/plain_caller';
import { createIntl } from 'react-intl';
import { AccessibilityInfo } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestPosts } from '@/actions/testing/test_posts';
import { getCallsState, getCurrentCall } from '@/calls/state/stores';
import { closedGate, openFakeMedia } from '@/calls/testing/fake_media';
import { callIn } from '@/calls/testing/test_calls';
import { userRemovedFromChannelErr } from '@/calls/utils/errors';
import { getCurrentUserId } from '@/database/queries/system';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { getFullErrorMessage } from '@/utils/server/client_error';
import { endConnectionIn, setCallForChannel, setUserMuted } from './call_state';
import { CallConnection } from './connection/connection';
import { hasJustEnded } from './current_call';
import * as actions from './join';
import { joinOfferedCall } from './join_flow';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
// The wrapper still opens real test sockets, but records them, so that a test can cut the one that
// the app uses.
vi.mock('@platform/websocket/relay_socket', async () => {
  const { sockets } = await import('@/actions/testing/test_platform');
  return { ...sockets, relaySocket: vi.fn(sockets.relaySocket) };
});
// No event of the main websocket arrives in these tests.
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/navigation/navigation');
vi.mock('@/utils/log');
// Longer than one poll (30 seconds) and than the wait for a peer (60 seconds), so that either can
// fail with its own message first.
vi.setConfig({ testTimeout: 90_000 });

const { server, getStore, getAnn, getBoats, fault, answerAlert } = openTestPosts();
const media = openFakeMedia();
/**
 * Has no translations, so texts come out as their English default messages, which the expected
 * alerts rely on.
 */
const intl = createIntl({ locale: 'en', onError() {} });
const PATIENT = { timeout: 30_000 };
const client = () => NetworkManagerSingleton.getClient(server.url);
let myUserId: string;
let ann: PlainCaller;
/** How many milliseconds a join waits for its peer. The usual five seconds are too short on a busy machine. */
let peerWait: number;

beforeEach(async () => {
  // Version 1.6.0 has no signaling lock, which would need a media server at the other end.
  await server.control('config', { version: { version: '1.6.0' } });
  myUserId = await getCurrentUserId(getStore().database);
  ann = await PlainCaller.connect(server.url, 'ann', 'boats');
  // Forgets the sockets of earlier tests, so that `mock.results[0]` is the first one opened from
  // here on.
  vi.mocked(relaySocket).mockClear();
  peerWait = 60_000;
  // The real method is taken before the spy replaces it, or the replacement would call itself.
  // `peerWait` is read at each call, so a test can still shorten it after this setup.
  const { waitForPeerConnection } = CallConnection.prototype;
  vi.spyOn(CallConnection.prototype, 'waitForPeerConnection').mockImplementation(function (this: CallConnection) {
    return waitForPeerConnection.call(this, peerWait);
  });
});
// Without a reason, `leaveCall` ends every join, even one that is still `checking`, so a test that
// fails midway leaves none to the next.
afterEach(() => {
  actions.leaveCall();
  vi.restoreAllMocks();
});

const at = (channelId = getBoats().id) => ({ serverUrl: server.url, channelId });
/**
 * Leaves the peer unconnected. A test that wants the join to succeed must connect the peer itself
 * or use `join`.
 */
const begin = (channelId = getBoats().id, givenUp?: AbortSignal) =>
  actions.joinCall(at(channelId), { myUserId, hasMicPermission: true, intl, givenUp });
/**
 * Closed peers count too. After one call, a second join that gets as far as its peer makes the
 * count 2, although the first peer is closed by then.
 */
const peerCount = (count: number) => expect.poll(() => media.peers.length, PATIENT).toBe(count);

async function join(channelId?: string) {
  // Counted before the join starts. With one earlier peer the poll waits for two, so `lastPeer()`
  // can't be the peer of the previous call.
  const peers = media.peers.length;
  const result = begin(channelId);
  await peerCount(peers + 1);
  media.lastPeer().become('connected');
  return result;
}

const onServer = async () => Object.values((await ann.call())?.sessions ?? {}).find((s) => s.user_id === myUserId);
const onScreen = () => getCurrentCall()?.sessions[getCurrentCall()?.mySessionId ?? ''];

async function expectNothingLeft() {
  expect(getCurrentCall()).toBeNull();
  expect(media.microphones.filter(({ readyState }) => readyState === 'live')).toEqual([]);
  expect(media.peers.filter(({ connectionState }) => connectionState !== 'closed')).toEqual([]);
  // The app's own state must be cleared by now, but the server learns of the leaving a little
  // later, hence the poll.
  await expect.poll(onServer, PATIENT).toBeUndefined();
}

/** Holds back the app's next request to `path` until the test lets it continue or fail. */
function hold(path: string) {
  const gate = closedGate();
  const { fetch } = globalThis;
  let isReached = false;
  vi.stubGlobal('fetch', async (address: string, options?: RequestInit) => {
    // Compares the end of the address. Once one answer has been held, later requests pass straight
    // through, even to the same path.
    if (isReached || !String(address).endsWith(path)) return fetch(address, options);
    // The server handles the request at once; only its answer is kept from the app.
    const answer = await fetch(address, options);
    isReached = true;
    // Resolving the gate hands over the answer. Rejecting it makes this `fetch` throw, which looks
    // to the app like a lost network.
    await gate.promise;
    return answer;
  });
  return { ...gate, reached: () => expect.poll(() => isReached, PATIENT).toBe(true) };
}

test('one joins muted, speaks, raises a hand, reacts and leaves', async () => {
  await ann.join();
  expect(await join()).toEqual({ data: getBoats().id });
  expect(getCurrentCall()).toMatchObject({ connected: true, mySessionId: (await onServer())?.session_id });
  expect(getCurrentCall()?.audioDeviceInfo.selectedAudioDevice).toBe('SPEAKER_PHONE');
  expect([media.isHeard(), onScreen()?.muted]).toEqual([false, true]);

  actions.unmuteMyself();
  actions.raiseHand();
  actions.sendReaction({ name: 'tada', unified: '1f389' });
  await expect.poll(onServer, PATIENT).toMatchObject({ unmuted: true, raised_hand: expect.toSatisfy(Boolean) });
  await expect.poll(() => ann.heard('user_reacted'), PATIENT).toMatchObject([{ emoji: { name: 'tada' } }]);
  expect([media.isHeard(), onScreen()?.muted]).toEqual([true, false]);

  actions.leaveCall();
  await expectNothingLeft();
  // `leaveCall` aborts the join's signal and gives no reason, so `close` reports the end as the
  // user's choice: no alert, and the call doesn't count as just ended.
  expect([answerAlert(), hasJustEnded(at())]).toEqual([undefined, false]);
});

test('who is heard never shows as muted, whatever comes late from the server', async () => {
  await join();
  // Taken while the user is still muted. Storing it again below plays the part of an answer that
  // the server gave before the unmuting.
  const older = getCallsState(server.url).calls[getBoats().id];
  actions.unmuteMyself();
  await expect.poll(media.isHeard, PATIENT).toBe(true);
  setCallForChannel(at(), { call: older });
  expect(onScreen()?.muted).toBe(false);
  setUserMuted(at(), { sessionId: onScreen()?.sessionId ?? '', muted: true });
  expect(onScreen()?.muted).toBe(false);
});

test('whoever is muted by the host is told so', async () => {
  const announce = vi.spyOn(AccessibilityInfo, 'announceForAccessibility');
  await join();
  actions.unmuteMyself();
  await expect.poll(media.isHeard, PATIENT).toBe(true);
  actions.muteForHost();
  // Needs no poll, because `muteForHost` mutes and announces before it returns.
  expect([media.isHeard(), announce.mock.lastCall]).toEqual([false, ['Call, Muted']]);
});

test('nobody can unmute behind a lock', async () => {
  Navigation.setLocked('test', true);
  await join();
  actions.unmuteMyself();
  Navigation.setLocked('test', false);
  // Serves as a marker: when the raised hand has reached the server, the earlier attempt to unmute
  // has had its chance to show there.
  actions.raiseHand();
  await expect.poll(onServer, PATIENT).toMatchObject({ unmuted: false, raised_hand: expect.toSatisfy(Boolean) });
  expect(media.isHeard()).toBe(false);
});

test('muting while the socket is down holds at once, and the server learns of it and of a raised hand afterwards', async () => {
  await join();
  actions.unmuteMyself();
  await expect.poll(onServer, PATIENT).toMatchObject({ unmuted: true });
  vi.mocked(relaySocket).mock.results[0]?.value.terminate();
  actions.muteMyself();
  actions.raiseHand();
  // Checked without a poll, since silence mustn't depend on a server that can't be reached just
  // now.
  expect([media.isHeard(), onScreen()?.muted]).toEqual([false, true]);
  await expect.poll(onServer, PATIENT).toMatchObject({ unmuted: false, raised_hand: expect.toSatisfy(Boolean) });
});

// The requests stop the join at different stages. At `/webapp` it is still `checking` and there is
// no current call of its own; the later ones belong to setting up the connection.
test.each(['/webapp', '/config', '/turn-credentials'])(
  'leaving while the join waits for %s ends it',
  async (request) => {
    await server.control('config', { NeedsTURNCredentials: true });
    // The microphone's permission is held back too, so it is granted only after the user has left.
    // A microphone that opens this late must not stay live.
    const permission = closedGate();
    media.permission = permission.promise;
    const held = hold(request);
    const result = begin();
    await held.reached();
    actions.leaveCall();
    held.resolve();
    permission.resolve();
    // The join notices the abort only when it goes on. It then returns neither data nor an error,
    // so the caller has nothing to report.
    expect(await result).toEqual({});
    // When this second request is answered, the app has also processed the answer that was held back.
    await client().getVersion();
    await expectNothingLeft();
  },
);

test('the configuration is asked for beside the plugin, since on a slow line each wait delays the call', async () => {
  const ask = vi.spyOn(client(), 'getCallsConfig');
  const held = hold('/webapp');
  const result = begin();
  await held.reached();
  // The answer about the plugin is still held here. If the requests ran one after the other, the
  // count would stay at 0.
  await expect.poll(() => ask.mock.calls.length, PATIENT).toBe(1);
  actions.leaveCall();
  held.resolve();
  expect(await result).toEqual({});
});

test('who is removed from the channel while joining is told why, once', async () => {
  const held = hold('/config');
  const result = begin();
  await held.reached();
  // The configuration is requested while the join may still be `checking`. `leaveCall` with a
  // reason ends only the current call, so it would miss the join before this point.
  await expect.poll(getCurrentCall, PATIENT).not.toBeNull();
  actions.leaveCall(userRemovedFromChannelErr);
  expect(getCurrentCall()).toBeNull();
  held.resolve();
  expect(await result).toEqual({});
  // The second `undefined` shows that the join, when it fails afterwards, adds no alert of its
  // own.
  expect([answerAlert(), answerAlert()]).toEqual([expect.stringContaining('You were removed from channel'), undefined]);
});

test('a join that is given up ends no other call', async () => {
  await join();
  const held = hold('/webapp');
  const pressed = new AbortController();
  const next = begin((await getAnn().channel('town-square')).id, pressed.signal);
  await held.reached();
  // This join is still `checking`, so `close` merely removes it and leaves the current call alone.
  pressed.abort();
  held.resolve();
  expect(await next).toEqual({});
  expect(getCurrentCall()).toMatchObject({ channelId: getBoats().id, connected: true });

  const again = new AbortController();
  const later = begin(undefined, again.signal);
  // A second peer means that this join has already replaced the first call. Giving it up now
  // therefore leaves no call at all.
  await peerCount(2);
  again.abort();
  expect(await later).toEqual({});
  await expectNothingLeft();
});

test('who is removed from one call while joining another goes on joining', async () => {
  await join();
  const held = hold('/webapp');
  const { id } = await getAnn().channel('town-square');
  const next = begin(id);
  await held.reached();
  // With a reason, only the current call ends. Without one, the join to the other channel would
  // end as well.
  actions.leaveCall(userRemovedFromChannelErr);
  held.resolve();
  await peerCount(2);
  media.lastPeer().become('connected');
  expect(await next).toEqual({ data: id });
  expect(answerAlert()).toContain('You were removed from channel');
});

test('another call takes the place of this one, and an older join that fails late leaves it alone', async () => {
  await join();
  const held = hold('/config');
  const older = begin();
  await held.reached();
  const { id } = await getAnn().channel('town-square');
  await join(id);
  held.reject(new Error('No network'));
  expect(await older).toEqual({});
  expect(getCurrentCall()).toMatchObject({ channelId: id, connected: true });
  // Two entries rather than three: the older join was ended before it had a peer or a microphone.
  expect(media.peers.map(({ connectionState }) => connectionState)).toEqual(['closed', 'connected']);
  expect(media.microphones.map(({ readyState }) => readyState)).toEqual(['ended', 'live']);
});

/**
 * Repeats the default message in `join.ts`; the two must change together.
 */
const CHECK_CONNECTION = 'We couldn’t connect to the call. Please check your connection and try again.';

test.each([
  ['without the plugin', () => server.control('config', { pluginEnabled: false }), 'Calls is not enabled'],
  ['without the list of plugins', () => fault('GET', '/api/v4/plugins/webapp', { status: 500 }), CHECK_CONNECTION],
  [
    'without the configuration',
    () => vi.spyOn(client(), 'getCallsConfig').mockRejectedValue(new Error('No network')),
    CHECK_CONNECTION,
  ],
  ['whose peer never connects', () => {}, CHECK_CONNECTION],
])('a join %s says so to people', async (_name, arrange, message) => {
  await arrange();
  // Lets the case without a connecting peer fail after 200 milliseconds instead of a minute.
  peerWait = 200;
  expect(getFullErrorMessage((await begin()).error, intl)).toBe(message);
  await server.control('config', { pluginEnabled: true });
  await expectNothingLeft();
});

test('a join that the plugin refuses fails with its reason, without waiting for a peer', async () => {
  await ann.join();
  await server.control('config', { MaxCallParticipants: 1 });
  // Uses `begin`, so the peer never connects: only the refusal can end the join early. Its message
  // reaches the user unchanged, without the usual prefix about a failed connection.
  expect((await begin()).error?.message).toBe('This call is at capacity.');
  await expectNothingLeft();
});

// In the first case the app's store still lists a call that the server doesn't have; in the second
// the store knows of none. Joining either must not start a new call.
test.each([
  ['banner', () => setCallForChannel(at(), { call: callIn(getBoats().id) })],
  ['post', () => {}],
])('a call that has ended unheard isn’t begun anew from its %s', async (_name, arrange) => {
  arrange();
  await joinOfferedCall(intl, at());
  expect(ann.heard('call_start')).toEqual([]);
  await expectNothingLeft();
});

test('a call whose own session stays unknown would have no bar, so its join fails', async () => {
  // Loading the call is the only way left to learn the device's own session, as the main websocket
  // is silent here. The peer must connect, or the join would fail earlier for another reason.
  vi.spyOn(client(), 'getCallForChannel').mockRejectedValue(new Error('No network'));
  expect((await join()).error?.message).toMatch(/^unable to connect to the voice call/);
  await expectNothingLeft();
});

test.each([
  ['the call is over', undefined, () => endConnectionIn(at())],
  ['the line is lost', expect.stringContaining('Call ended'), () => media.lastPeer().become('failed')],
])('when %s, all is closed, and one is told %s', async (_name, alert, happen) => {
  await join();
  // The end of a call in another channel, or on another server, must not close this one.
  endConnectionIn(at('another channel'));
  endConnectionIn({ ...at(), serverUrl: 'https://another.example' });
  expect(getCurrentCall()).not.toBeNull();
  // Leaves the question about leaving open while the call ends. That no alert is left in the first
  // case shows that the question goes away with the call.
  void actions.leaveCallConfirmation(intl, { ...at(), otherParticipants: true, isAdmin: false, isHost: true });
  happen();
  await expectNothingLeft();
  // Nobody aborted the join's signal, so the end wasn't the user's choice and the call counts as
  // just ended, unlike after `leaveCall`.
  expect([answerAlert(), hasJustEnded(at())]).toEqual([alert, true]);
});

test("the end of a server's session closes its call and forgets the others; another server's does not", async () => {
  await join();
  actions.endServerCalls('https://another.example');
  expect(getCurrentCall()).not.toBeNull();
  actions.endServerCalls(server.url);
  expect(getCallsState(server.url).calls).toEqual({});
  await expectNothingLeft();

  // `joinCall` registers the join before its first wait, so ending the server's calls right
  // afterwards already finds it.
  const joining = begin();
  actions.endServerCalls(server.url);
  expect(await joining).toEqual({});
});

test('ending the call for everyone looks done only when it is', async () => {
  await join();
  const onLeft = vi.fn();
  const end = () => {
    const asking = actions.leaveCallConfirmation(intl, {
      otherParticipants: true,
      isAdmin: false,
      isHost: true,
      serverUrl: server.url,
      channelId: getBoats().id,
      onLeft,
    });
    // The question must be answered before its promise is awaited, or the test would wait forever.
    answerAlert('End call for everyone');
    return asking;
  };
  // Only the first attempt fails; the second one reaches the server.
  vi.spyOn(client(), 'endCall').mockRejectedValueOnce(new Error('No network'));
  await end();
  expect(answerAlert()).toContain('No network');
  expect(onLeft).not.toHaveBeenCalled();
  expect(getCurrentCall()).not.toBeNull();

  await end();
  expect(onLeft).toHaveBeenCalledOnce();
  // No event of the main websocket arrives, so it is `leaveCallConfirmation` itself that closes
  // the call once the server has ended it.
  await expectNothingLeft();
});
