/*
 * Runs the loaders and requests of calls against a test server on which other callers join, leave
 * and end calls. The server changes first, then a loader or request runs, and the stores, the list
 * of requests or the result is compared with what should follow. Where the order of an answer and
 * an event matters, a test swaps one answer of the client for an older one and applies the event
 * by hand while the load is still pending. The last test needs no server and only converts a
 * record.
 */
import { PlainCaller } from '@server/testing/plain_caller';
import { afterEach, expect, test, vi } from 'vitest';
import { openTestPosts } from '@/actions/testing/test_posts';
import { getCallsConfig, getCallsState, getCurrentCall } from '@/calls/state/stores';
import { Calls } from '@/constants/calls';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { callEnded, setConfig, userJoinedCall } from './call_state';
import { newCurrentCall } from './current_call';
import { loadCallForChannel, loadCalls, loadConfig, loadConfigAndCalls } from './load';
import { convertOldCallToNew, createCallAndAddToIds } from './plugin_call';
import { dismissIncomingCall, enableChannelCalls, endCall, hostLowerHand, hostMake, hostRemove } from './requests';

// Vitest moves `vi.mock` above the imports, so the loaders already get the substitutes. For the
// same reason the factory imports its module by itself: the imports at the top haven't run yet.
vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/navigation/navigation');
vi.mock('@/utils/log');

const { server, getAnn, getBoats, read, fault, requests } = openTestPosts();

afterEach(() => {
  // Puts back the client methods that tests replace. `mockResolvedValue`, unlike its `Once` form,
  // would go on answering for as long as the same client is in use.
  vi.restoreAllMocks();
});

test('a connect brings the configuration, the calls with their people, and the switches of channels', async () => {
  const ann = await PlainCaller.connect(server.url, 'ann', 'boats');
  await ann.join();
  const square = await getAnn().channel('town-square');
  // Goes to the plugin directly. `enableChannelCalls` would store the switch by itself, and the
  // load would prove nothing.
  await getAnn().fetch('POST', `/plugins/${Calls.PluginId}/${square.id}`, { body: { enabled: false } });
  await loadConfigAndCalls(server.url, 'me');
  // `loadConfigAndCalls` doesn't wait for the two loads it starts, so the test has to poll.
  await expect.poll(() => getCallsConfig(server.url)).toMatchObject({ pluginEnabled: true, EnableRinging: true });
  // `loadCalls` asks for the users and calls `setCalls` right after, without a pause. Once ann's
  // record is here, the calls can be read too.
  await expect.poll(() => read("select id from User where username = 'ann'")).toHaveLength(1);
  const { calls, enabled } = getCallsState(server.url);
  expect(calls).toMatchObject({ [ann.channelId]: { sessions: { [ann.sessionId]: { muted: true, raisedHand: 0 } } } });
  expect(enabled).toEqual({ [square.id]: false });

  await ann.request('end');
  // The answer has no call any more, so `setCallForChannel` gets undefined for it and the call
  // goes.
  await loadCallForChannel(server.url, ann.channelId);
  expect(getCallsState(server.url).calls).toEqual({});
});

test('an answer that an event has overtaken does not bring back a call that is over', async () => {
  const ann = await PlainCaller.connect(server.url, 'ann', 'boats');
  await ann.join();
  // Stores the call, so that `callEnded` has something to take out. `askForCalls` notices an event
  // because `calls` is then another object than before the request.
  await loadCalls(server.url, 'me');
  const client = NetworkManagerSingleton.getClient(server.url);
  const older = await client.getCalls();
  await ann.request('end');
  // Only the first try gets the older answer, with the call. The event below makes `askForCalls`
  // drop it, and the second try reaches the server, where the call is over.
  vi.spyOn(client, 'getCalls').mockResolvedValueOnce(older);
  const loading = loadCalls(server.url, 'me');
  callEnded({ serverUrl: server.url, channelId: ann.channelId });
  await loading;
  expect(getCallsState(server.url).calls).toEqual({});
});

test('whoever joins during the first load is in the call, which goes on when the others leave', async () => {
  const [ann, cleo] = await Promise.all(['ann', 'cleo'].map((name) => PlainCaller.connect(server.url, name, 'boats')));
  await ann?.join();
  const client = NetworkManagerSingleton.getClient(server.url);
  // Read between the two joins, so it lists ann's session but not cleo's. Stored as it is, it
  // would leave cleo out of the call.
  const older = await client.getCalls();
  await cleo?.join();
  vi.spyOn(client, 'getCalls').mockResolvedValueOnce(older);
  const loading = loadCalls(server.url, 'me');
  // The fallbacks are there for the types alone: both callers exist once `Promise.all` has
  // resolved.
  const { channelId = '', sessionId = '' } = cleo ?? {};
  userJoinedCall({ serverUrl: server.url, channelId }, { userId: 'cleo', sessionId });
  await loading;
  expect(getCallsState(server.url).calls[channelId]?.sessions).toHaveProperty(sessionId);
});

test('a server without the plugin is asked nothing more', async () => {
  await server.control('config', { pluginEnabled: false });
  await loadConfigAndCalls(server.url, 'me');
  // Asks nothing, because the configuration never came and `EnableRinging` isn't set.
  await dismissIncomingCall(server.url, getBoats().id);
  expect(await requests()).toEqual(['GET /plugins/webapp']);
});

test('the configuration keeps for 20 minutes, and its version outlasts a failed request', async () => {
  await loadConfig(server.url);
  // Empties the list of requests, so that the next look shows only what the second `loadConfig`
  // has sent.
  await requests();
  await loadConfig(server.url);
  expect(await requests()).toEqual([]);

  // Makes the stored configuration as old as the limit, which is enough for `loadConfig` to ask
  // again.
  setConfig(server.url, { last_retrieved_at: Date.now() - Calls.RefreshConfigMillis });
  await server.control('config', { MaxCallParticipants: 2 });
  // Only the request for the version fails. The new limit of 2 participants is stored all the
  // same, beside the version known from the first load.
  await fault('GET', `/plugins/${Calls.PluginId}/version`, { status: 404 });
  await loadConfig(server.url);
  expect(getCallsConfig(server.url)).toMatchObject({ MaxCallParticipants: 2, version: { version: '1.7.0' } });
});

test('an answer that comes after the logout is not stored', async () => {
  vi.spyOn(NetworkManagerSingleton.getClient(server.url), 'getCalls').mockResolvedValue([]);
  const loading = loadCalls(server.url, 'me');
  // Runs before the answer is handled, since even a resolved promise continues later.
  // `whileSignedIn` then doesn't find the client it began with, and `setCalls` isn't reached.
  NetworkManagerSingleton.reset();
  await loading;
  expect(getCallsState(server.url).myUserId).toBe('');
});

test("a channel's switch is stored only as the plugin has set it", async () => {
  const { id } = getBoats();
  const client = NetworkManagerSingleton.getClient(server.url);
  // The first answer contradicts the wish to disable, so nothing is stored. The later ones agree
  // with it.
  vi.spyOn(client, 'enableChannelCalls').mockResolvedValueOnce({ enabled: true }).mockResolvedValue({ enabled: false });
  await enableChannelCalls(server.url, id, { enable: false });
  expect(getCallsState(server.url).enabled).toEqual({});
  await enableChannelCalls(server.url, id, { enable: false });
  expect(getCallsState(server.url).enabled).toEqual({ [id]: false });
});

test('what somebody else has done meanwhile is no failure', async () => {
  const [bob, cleo] = [
    await PlainCaller.connect(server.url, 'bob', 'boats'),
    await PlainCaller.connect(server.url, 'cleo', 'boats'),
  ];
  const { channelId, sessionId } = cleo;
  // `endCall` takes no third argument, so the id is ignored there and the tests pass an empty one.
  const isDone = async (change: typeof hostRemove, id: string) => !(await change(server.url, channelId, id)).error;
  await bob.join();
  // Cleo is connected but hasn't joined. The call holds only bob's session, so there is nobody to
  // remove and no hand to lower.
  expect(await isDone(hostRemove, sessionId)).toBe(true);
  expect(await isDone(hostLowerHand, sessionId)).toBe(true);
  expect(await isDone(hostMake, cleo.client.id)).toBe(true); // she has left, as far as one knows
  await cleo.join();
  await bob.request('host/make', { new_host_id: cleo.client.id });
  expect(await isDone(hostMake, cleo.client.id)).toBe(true);
  // Here the call differs from what was asked: cleo is the host, and her session is still there.
  // The failure therefore counts.
  expect(await isDone(hostMake, bob.client.id)).toBe(false);
  expect(await isDone(hostRemove, sessionId)).toBe(false);
  expect(await isDone(endCall, '')).toBe(false);
  await cleo.request('end');
  expect(await isDone(endCall, '')).toBe(true);
});

test('captions that began while the websocket was down come with the load, and stay if a server leaves them out', async () => {
  const ann = await PlainCaller.connect(server.url, 'ann', 'boats');
  await ann.join();
  const place = { serverUrl: server.url, channelId: ann.channelId };
  // `getCurrentCall` has nothing to return until a current call exists.
  newCurrentCall(place, 'me');
  const client = NetworkManagerSingleton.getClient(server.url);
  const { call } = await client.getCallForChannel(ann.channelId);
  const live_captions = { type: 'captioning', init_at: 1, start_at: 2, end_at: 0 };
  // Only the first round of the loop gets captions. In the second, the server's own answer has
  // none, `capState` is left out of the call, and the current call keeps the earlier one.
  vi.spyOn(client, 'getCallForChannel').mockResolvedValueOnce(call ? { call: { ...call, live_captions } } : {});
  for (const _answer of ['with captions', 'without']) {
    await loadCallForChannel(server.url, ann.channelId);
    expect(getCurrentCall()?.capState).toMatchObject(live_captions);
  }
});

test('the users of an older plugin become sessions', () => {
  const call = { id: 'c', start_at: 1, thread_id: 't', owner_id: 'u1', host_id: 'u1', screen_sharing_id: 'u2' };
  // There are two users but only one state. The second user falls back to muted and a hand that is
  // down.
  const old = { ...call, users: ['u1', 'u2'], states: [{ unmuted: true, raised_hand: 5 }] };
  expect(createCallAndAddToIds('boats', convertOldCallToNew(old))).toMatchObject({
    screenOn: 'u2',
    sessions: { u1: { userId: 'u1', muted: false, raisedHand: 5 }, u2: { userId: 'u2', muted: true, raisedHand: 0 } },
  });
});
