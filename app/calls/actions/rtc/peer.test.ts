/*
 * Drives the peer through a fake connection whose states, channel messages and answers are set by
 * hand. Most tests start from a connected peer, then compare what was emitted for the websocket
 * with what was sent over the data channel. Timers are faked, so retries, time-outs and pings
 * happen only when a test advances the clock.
 */
import { openMicrophone } from '@platform/calls/streams';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openFakeMedia } from '@/calls/testing/fake_media';
import { DCMessageType } from './dc_message';
import { type PeerConfig, RTCPeer } from './peer';

const media = openFakeMedia();
const log = vi.fn();
/**
 * The last test searches the log for the password in this description.
 */
const ANSWER = JSON.stringify({ type: 'answer', sdp: 'a=ice-pwd:hush' });

beforeEach(() => {
  // `performance` is faked too, because the peer measures the round trip with it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'performance'] });
  log.mockClear();
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * The listeners are added in the same turn as the construction, so that no event is missed.
 */
function create(config: Partial<PeerConfig> = {}) {
  const logger = { logDebug: log, logErr: log, logWarn: log, logInfo: log };
  const peer = new RTCPeer({ iceServers: [], logger, dcSignaling: true, dcLocking: true, ...config });
  const events: string[] = [];
  for (const name of ['offer', 'answer', 'connect', 'close', 'error'] as const) peer.on(name, () => events.push(name));
  const pc = media.lastPeer();
  return { peer, pc, channel: pc.channel, events };
}

/**
 * The order matters. The offer is made while the channel is still closed, so it is emitted. The
 * answer then marks the channel as negotiated, but only after its attempt to unlock, so no
 * `Unlock` is sent here.
 */
async function connect(config?: Partial<PeerConfig>) {
  const made = create(config);
  await made.pc.onnegotiationneeded?.();
  made.channel.readyState = 'open';
  await made.peer.signal(ANSWER);
  made.pc.become('connected');
  return made;
}

const speak = async (peer: RTCPeer) => peer.addStream(await openMicrophone());
type FakeChannel = ReturnType<typeof create>['channel'];
const answerLock = (channel: FakeChannel, { isGranted }: { isGranted: boolean }) =>
  channel.receive(DCMessageType.Lock, isGranted);
/**
 * Gives the error as text, or undefined on success. It handles a rejection from the start, so the
 * promise may fail while the clock is being advanced.
 */
const failureOf = (work: Promise<unknown>) => work.then(() => undefined, String);

test.each([
  [true, ['offer', 'connect'], ['SDP', 'SDP']],
  [false, ['offer', 'connect', 'offer', 'answer'], []],
])('with dcSignaling %s, descriptions after the first offer go their way', async (dcSignaling, emitted, sent) => {
  const { peer, pc, channel, events } = await connect({ dcSignaling });
  await pc.onnegotiationneeded?.();
  await peer.signal(JSON.stringify({ type: 'offer', sdp: 'v=0' }));
  expect(events).toEqual(emitted);
  expect(channel.takeSent()).toEqual(sent);
});

test('candidates wait for the first remote description', async () => {
  const { peer, pc } = create();
  const send = (candidate: string) => peer.signal(JSON.stringify({ type: 'candidate', candidate: { candidate } }));
  // There is no remote description yet, so this one is held back until the answer has been
  // applied.
  await send('one');
  expect(pc.candidates).toEqual([]);
  await peer.signal(ANSWER);
  await send('two');
  expect(pc.candidates).toEqual([{ candidate: 'one' }, { candidate: 'two' }]);
  await expect(peer.signal('{"type":"hello"}')).rejects.toThrow('invalid signaling data received');
});

test('a track is added under the lock, which is asked for until it is granted, and given back at the answer', async () => {
  const { peer, pc, channel } = await connect();
  const adding = speak(peer);
  // Lets the microphone open, so that the request for the lock has gone out before it is answered.
  await vi.advanceTimersByTimeAsync(0);
  answerLock(channel, { isGranted: false });
  // After a refusal the lock asks again in 50 ms, which is the second `Lock` below.
  await vi.advanceTimersByTimeAsync(50);
  expect(pc.senders).toHaveLength(0);
  answerLock(channel, { isGranted: true });
  await adding;
  expect(pc.senders).toHaveLength(1);
  expect(channel.takeSent()).toEqual(['Lock', 'Lock']);
  // The lock covers the whole exchange, so it is held beyond the adding of the track until this
  // answer.
  channel.receive(DCMessageType.SDP, JSON.parse(ANSWER));
  await vi.advanceTimersByTimeAsync(0);
  expect(channel.takeSent()).toEqual(['Unlock']);
});

test('the time-out of a granted request leaves the next one alone', async () => {
  const { peer, channel } = await connect();
  const first = peer.grabSignalingLock(5000);
  answerLock(channel, { isGranted: true });
  await first;
  await vi.advanceTimersByTimeAsync(4000);
  const second = peer.grabSignalingLock(5000);
  // The clock is now at 6000 ms. A timer left over from the first request would have fired at 5000
  // and rejected the second, which may wait until 9000.
  await vi.advanceTimersByTimeAsync(2000);
  answerLock(channel, { isGranted: true });
  expect(await failureOf(second)).toBeUndefined();
});

test('the lock is given back when it comes too late, or when what it was taken for fails', async () => {
  const { peer, pc, channel } = await connect();
  const late = failureOf(speak(peer));
  await vi.advanceTimersByTimeAsync(5000);
  expect(await late).toBe('Error: timed out waiting for lock');
  // Nobody waits for this grant any more. If it were kept, the server could never make an offer.
  answerLock(channel, { isGranted: true });
  expect(channel.takeSent()).toEqual(['Lock', 'Unlock']);
  expect(pc.senders).toHaveLength(0);

  // The request goes out synchronously, so it can be answered on the next line. The unknown track
  // then makes the change throw, and as no offer follows, the lock must be returned at once.
  const removal = failureOf(peer.removeTrack('unknown'));
  answerLock(channel, { isGranted: true });
  expect(await removal).toBe('Error: senders for track not found');
  expect(channel.takeSent()).toEqual(['Lock', 'Unlock']);

  // Two more ways to fail, each giving one `Unlock`: an answer that can't be applied, and an offer
  // that can't be made.
  await expect(peer.signal('{"type":"answer"}')).rejects.toThrow();
  vi.spyOn(pc, 'setLocalDescription').mockRejectedValue(new Error('No offer'));
  await pc.onnegotiationneeded?.();
  expect(channel.takeSent()).toEqual(['Unlock', 'Unlock']);
});

test('pings measure the round trip, and only figures that are known are sent', async () => {
  const { peer, channel } = await connect();
  // No ping was sent yet, so this pong measures nothing. The round trip stays 0 and is left out,
  // as is a jitter of 0, while a loss of 0 is a valid figure.
  channel.receive(DCMessageType.Pong);
  peer.handleMetrics(0, 0);
  expect(channel.takeSent()).toEqual(['LossRate']);
  // The ping leaves at 1000 ms and the pong comes at 1080, which makes 0.08 s. The undefined
  // payload below belongs to the ping.
  await vi.advanceTimersByTimeAsync(1080);
  channel.receive(DCMessageType.Pong);
  peer.handleMetrics(0.1, 0.02);
  expect(channel.sent.map(({ payload }) => payload)).toEqual([undefined, 0.1, 0.08, 0.02]);
});

test('it tells once that it is connected, and of a failure or a time-out, but nothing after its end', async () => {
  const [failing, slow, ended] = [await connect(), create(), create()];
  // Coming back from `disconnected` emits no second `connect`. The first one also stopped the
  // connection time-out, so no `error` follows later.
  for (const state of ['disconnected', 'connected', 'failed'] as const) failing.pc.become(state);
  // This channel was never negotiated, so the request keeps waiting until `destroy` rejects it.
  const waiting = failureOf(ended.peer.grabSignalingLock(5000));
  ended.peer.destroy();
  expect(await waiting).toBe('Error: peer has been destroyed');
  await vi.advanceTimersByTimeAsync(15_000);
  expect([failing.events, slow.events, ended.events]).toEqual([['offer', 'connect', 'close'], ['error'], []]);
  expect(ended.pc.connectionState).toBe('closed');
});

test('no password gets into the log', async () => {
  const { pc } = await connect({
    iceServers: [{ urls: ['turn:relay.example'], username: 'hush', credential: 'hush' }],
  });
  pc.onicecandidate?.({ candidate: { type: 'host', protocol: 'udp', usernameFragment: 'hush' } });
  const logged = JSON.stringify(log.mock.calls);
  // Shows that the servers were logged at all. Otherwise the next check would also pass with an
  // empty log.
  expect(logged).toContain('turn:relay.example');
  expect(logged).not.toContain('hush');
});
