/*
 * Tests calls from the outside: callers talk to a running server over HTTP and their sockets, and
 * the tests compare the answers with the events that others heard. Events arrive in their own
 * time, so the tests poll for them before they look at state that depends on them. In these tests
 * ann has an admin's rights, while bob and cleo are plain members whose power over a call comes
 * from hosting it. Whoever joins first is the host.
 */
import { PlainCaller } from '@server/testing/plain_caller';
import { TestServer } from '@server/testing/test_server';
import { afterEach, expect, test, vi } from 'vitest';
import type { ApiPost } from '@/types/post';
import type { ApiUserStatus } from '@/types/user';
import { CALLS_PATH } from './calls';

const server = new TestServer();
const connect = (name: string, channel?: string) => PlainCaller.connect(server.url, name, channel);
/**
 * The users in the call as this caller sees it, one entry for each session, or an empty list if
 * there is no call.
 */
const usersOf = async (caller: PlainCaller) =>
  Object.values((await caller.call())?.sessions ?? {}).map((one) => one.user_id);

/**
 * For tests that need somebody in a call. `caller.join()` gives undefined on success and the
 * reason when refused, so a failed start shows up here and not further down.
 */
async function join(name: string, channel?: string) {
  const caller = await connect(name, channel);
  expect(await caller.join()).toBeUndefined();
  return caller;
}

// Runs after a failed test as well, so faked timers can't stall the polls of the next one.
afterEach(() => void vi.useRealTimers());

test('a call begins with a post, passes its host on, and ends with its last session', async () => {
  const [ann, bob] = [await connect('ann'), await connect('bob')];
  // bob comes first and so owns and hosts the call. ann stays outside and just listens in the
  // channel.
  await bob.join({ title: 'Tides' });
  const cleo = await join('cleo');
  // Asks anew each time, because the same post is looked at during the call and after its end.
  const post = async () => ann.client.ask<ApiPost>('GET', `/posts/${ann.heard('call_start')[0]?.thread_id}`);
  await expect
    .poll(() => ann.heard('user_joined'))
    .toMatchObject([{ session_id: bob.sessionId }, { user_id: cleo.client.id }]);
  expect(await post()).toMatchObject({ type: 'custom_calls', user_id: bob.client.id, props: { title: 'Tides' } });

  cleo.say('unmute');
  cleo.say('raise_hand');
  // The host goes while cleo is still in, so the call lives on and passes to her.
  bob.say('leave');
  await expect.poll(() => ann.heard('call_host_changed')).toMatchObject([{ hostID: cleo.client.id }]);
  await expect.poll(() => ann.heard('user_raise_hand')).toHaveLength(1);
  // The event's time serves as the expected value below: the event and the stored session must
  // agree.
  const raised_hand = ann.heard('user_raise_hand')[0]?.raised_hand;
  // The owner is still bob, who began the call, although cleo now hosts it. The list of one
  // session also shows that his is gone.
  expect(await ann.client.ask('GET', `${CALLS_PATH}/channels`)).toMatchObject([
    { channel_id: ann.channelId, call: { owner_id: bob.client.id, sessions: [{ unmuted: true, raised_hand }] } },
  ]);

  cleo.say('leave');
  await expect.poll(() => ann.heard('call_end')).toHaveLength(1);
  expect(await ann.call()).toBeUndefined();
  // Both are listed, though bob left before the end.
  expect((await post()).props).toMatchObject({
    end_at: expect.any(Number),
    participants: [bob.client.id, cleo.client.id],
  });
});

test.each([
  [{ MaxCallParticipants: 1 }, 'This call is at capacity.'],
  [{ GroupCallsAllowed: false }, 'Calls are only available in direct messages.'],
  [{ pluginEnabled: false }, 'Calls are not available.'],
])('with %o nobody more gets in', async (config, reason) => {
  // ann gets in before the settings change, so she fills the one place in the first case, and in
  // the others a call is already running.
  await join('ann');
  await server.control('config', config);
  expect(await (await connect('bob')).join()).toBe(reason);
});

test("a channel's switch goes before the default, and isn't for plain members", async () => {
  const [ann, bob] = [await connect('ann'), await connect('bob')];
  const enable = ({ client, channelId }: PlainCaller) =>
    client.fetch('POST', `${CALLS_PATH}/${channelId}`, { body: { enabled: true } });
  // Refused although calls are on by default: bob is neither an admin nor in a conversation.
  expect((await enable(bob)).status).toBe(403);
  await server.control('config', { DefaultEnabled: false });
  expect(await bob.join()).toBe('Calls are disabled in this channel.');
  // With the default off, `switchCalls` lets just system admins through. That ann succeeded shows
  // in bob's next try.
  await enable(ann);
  expect(await bob.join()).toBeUndefined();
  expect(bob.heard('channel_enable_voice')).toHaveLength(1);
});

test('switched off, the plug-in is neither listed nor answers', async () => {
  const ann = await server.signIn('ann');
  const listed = () => ann.ask('GET', '/plugins/webapp');
  // One of the two is the calls plug-in; the other must stay listed when calls are off.
  expect(await listed()).toHaveLength(2);
  await server.control('config', { pluginEnabled: false });
  expect(await listed()).toHaveLength(1);
  expect((await ann.fetch('GET', `${CALLS_PATH}/version`)).status).toBe(404);
});

test('only members get into a call, and who is removed from the channel is out of it', async () => {
  const ann = await connect('ann');
  const { team_id } = await ann.client.channel('town-square');
  // The channel is private, so bob can't read it until ann adds him.
  const wish = { team_id, name: 'cabin', display_name: 'Cabin', type: 'P' };
  const { id: channelID } = await ann.client.ask<{ id: string }>('POST', '/channels', wish);
  const bob = await connect('bob');
  await ann.join({ channelID });
  expect(await bob.join({ channelID })).toMatch(/permissions/);
  expect((await bob.client.fetch('GET', `${CALLS_PATH}/${channelID}`)).status).toBe(403);
  // The list leaves out channels that the user isn't in, where asking for one by its id is
  // refused.
  expect(await bob.client.ask('GET', `${CALLS_PATH}/channels`)).toEqual([]);

  await ann.client.ask('POST', `/channels/${channelID}/members`, { user_id: bob.client.id });
  expect(await bob.join({ channelID })).toBeUndefined();
  await ann.client.ask('DELETE', `/channels/${channelID}/members/${bob.client.id}`);
  await expect.poll(() => ann.heard('user_left')).toMatchObject([{ session_id: bob.sessionId }]);
});

test('a call ends when its channel is archived', async () => {
  const bob = await join('bob', 'boats');
  await (await server.signIn('ann')).ask('DELETE', `/channels/${bob.channelId}`);
  await expect.poll(() => bob.heard('call_end')).toHaveLength(1);
  expect(await bob.client.ask('GET', `${CALLS_PATH}/channels`)).toEqual([]);
});

test('the host commands, and nobody else', async () => {
  const [bob, cleo] = [await join('bob'), await join('cleo')];
  // One body serves all the requests below: each action reads the field it needs and ignores the
  // other.
  const atBob = { session_id: bob.sessionId, new_host_id: cleo.client.id };
  const controls = ['make', 'mute', 'mute-others', 'lower-hand', 'screen-off', 'remove'].map((name) => `host/${name}`);
  for (const action of ['end', 'recording/start', 'recording/stop', ...controls]) {
    // "recording/stop" gives 403 too, though nothing is being recorded, since the host is checked
    // before the recording.
    expect(await cleo.request(action, atBob), action).toBe(403);
  }

  // From here on cleo is the host, and bob can be commanded.
  await bob.request('host/make', atBob);
  for (const caller of [bob, cleo]) caller.say('unmute');
  // "mute-others" passes over those who are muted, so the server must have both as unmuted before
  // it is asked.
  await expect.poll(() => cleo.heard('user_unmuted')).toHaveLength(2);
  await cleo.request('host/mute-others');
  await cleo.request('host/remove', atBob);
  const aimed = [{ channel_id: bob.channelId, session_id: bob.sessionId }];
  await expect.poll(() => bob.heard('host_removed')).toMatchObject(aimed);
  await expect.poll(() => cleo.heard('user_left')).toHaveLength(1);
  // The mute was sent before the removal, so by now it would have arrived. That cleo heard none
  // shows that the host is spared.
  expect([bob.heard('host_mute'), cleo.heard('host_mute')]).toMatchObject([aimed, []]);
  expect(await usersOf(cleo)).toEqual([cleo.client.id]);
});

test('a recording is asked for, runs and ends, one at a time', async () => {
  const bob = await join('bob');
  const statuses = [];
  // One after the other, as each answer depends on the last: nothing to stop, started, already
  // running, stopped.
  for (const action of ['stop', 'start', 'start', 'stop']) statuses.push(await bob.request(`recording/${action}`));
  expect(statuses).toEqual([400, 200, 400, 200]);
  const some = expect.toSatisfy((time) => time > 0);
  // Three events for two successful requests, because a start announces first that it was asked
  // for and then that it runs.
  await expect
    .poll(() => bob.heard('call_job_state').map(({ jobState }) => jobState))
    .toMatchObject([{ type: 'recording', start_at: 0 }, { start_at: some, end_at: 0 }, { end_at: some }]);
});

test('a session waits 30 seconds for its socket, and only its own device can take it up', async () => {
  const [ann, bob, cleo] = [await join('ann'), await join('bob'), await join('cleo')];
  const takeUp = ({ sessionId }: PlainCaller) => ({ channelID: ann.channelId, originalConnID: sessionId });
  const isOffline = async ({ client }: PlainCaller) =>
    (await ann.client.ask<ApiUserStatus>('GET', `/users/${client.id}/status`)).status === 'offline';
  // Fakes just these two, so the 30 seconds can be skipped while sockets and `setImmediate` go on
  // as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  for (const user of ['bob', 'cleo']) await server.control('sockets', { action: 'forget', user });
  // Being offline shows that the server has noticed the lost sockets. Moving the clock before that
  // could miss the wait.
  for (const caller of [bob, cleo]) await until(() => isOffline(caller));

  await bob.client.connect();
  // The first attempt names cleo's session and must fail; the second names bob's own. Hence
  // exactly one error below.
  bob.say('reconnect', takeUp(cleo));
  bob.say('reconnect', takeUp(bob));
  await until(() => bob.heard('call_state').length > 0);
  expect(bob.heard('error')).toHaveLength(1);
  // At 29 seconds cleo's session still counts. One more second completes the 30 and ends it, while
  // bob's has been taken up and stays.
  vi.advanceTimersByTime(29_000);
  expect(await usersOf(ann)).toHaveLength(3);
  vi.advanceTimersByTime(1000);
  expect(await usersOf(ann)).toEqual([ann.client.id, bob.client.id]);

  // After the return his messages must act on the old session, under its old id.
  bob.say('unmute');
  await until(() => ann.heard('user_unmuted').length > 0);
  expect(ann.heard('user_unmuted')).toMatchObject([{ session_id: bob.sessionId }]);
});

/** Waits without moving the faked clock on, as `expect.poll` would. */
async function until(isSo: () => boolean | Promise<boolean>) {
  // `setImmediate` isn't faked, so each round lets the sockets do their work. The loop has no
  // limit of its own.
  while (!(await isSo())) await new Promise((resolve) => setImmediate(resolve));
}
