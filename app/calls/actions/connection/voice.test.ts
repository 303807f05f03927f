/*
 * Runs `Voice` with an `RTCPeer` on fake media, and compares whether sound goes out with what the
 * others were told. `open` connects the two to a fake socket, whose `said` keeps the announcements
 * in order. Through its spy on the signaling lock a test can delay or fail the adding of the
 * track.
 */
import { expect, test, vi } from 'vitest';
import { RTCPeer } from '@/calls/actions/rtc/peer';
import { closedGate, openFakeMedia } from '@/calls/testing/fake_media';
import { Voice } from './voice';

vi.mock('@/utils/log');

const media = openFakeMedia();

async function open({ onTestFinished }: { onTestFinished(work: () => void): void }) {
  const logger = { logDebug() {}, logErr() {}, logWarn() {}, logInfo() {} };
  const peer = new RTCPeer({ iceServers: [], logger, dcSignaling: false, dcLocking: false });
  onTestFinished(() => peer.destroy());
  const socket = { isOpen: true, said: [] as string[] };
  const voice = new Voice({
    getPeer: () => peer,
    isOpen: () => socket.isOpen,
    announce: (muted) => socket.said.push(muted ? 'mute' : 'unmute'),
  });
  await voice.initialize();
  return { voice, socket, lock: vi.spyOn(peer, 'grabSignalingLock') };
}

test('the track is added once, however often the button is pressed, and muting takes it off the line', async (context) => {
  const { voice, socket } = await open(context);
  await Promise.all([voice.unmute(), voice.unmute()]);
  expect(media.isHeard()).toBe(true);
  voice.mute();
  expect(media.lastPeer().senders).toEqual([{ track: null }]);
  await voice.unmute();
  expect(media.isHeard()).toBe(true);
  // The two simultaneous presses share one `addTrack` but each announces `unmute`, so only the
  // last two entries are compared.
  expect(socket.said.slice(-2)).toEqual(['mute', 'unmute']);
});

test('nobody is heard while the others cannot be told', async (context) => {
  const { voice, socket } = await open(context);
  socket.isOpen = false;
  await voice.unmute();
  expect([media.isHeard(), voice.isMuted, socket.said]).toEqual([false, true, []]);
});

test('muting while the first unmute waits for the lock holds', async (context) => {
  const { voice, socket, lock } = await open(context);
  const granted = closedGate();
  lock.mockReturnValue(granted.promise);
  const unmuting = voice.unmute();
  // `unmute` awaits `initialize` before it adds the track, so the lock isn't requested at once.
  // Without this wait, `mute` would run before the state that the test is about.
  await expect.poll(() => lock).toHaveBeenCalled();
  voice.mute();
  granted.resolve();
  await unmuting;
  expect([media.isHeard(), socket.said]).toEqual([false, ['mute']]);
});

test('without the lock the voice stays muted, and the next press tries again', async (context) => {
  const { voice, socket, lock } = await open(context);
  lock.mockRejectedValueOnce(new Error('timed out waiting for lock'));
  await voice.unmute();
  expect(socket.said).toEqual([]);
  // The failed attempt has cleared `#adding`, so this press calls `addTrack` anew instead of
  // awaiting the old rejection.
  await voice.unmute();
  expect([media.isHeard(), socket.said]).toEqual([true, ['unmute']]);
});

test('a microphone that another app had while joining is asked for again by the next press', async (context) => {
  // This must precede `open`, whose `initialize` already asks for the microphone. The first press
  // then asks again and fails too.
  media.permission = Promise.reject(new Error('Could not start audio source'));
  const { voice, socket } = await open(context);
  expect([await voice.unmute(), socket.said]).toEqual([false, []]);
  media.permission = Promise.resolve();
  expect([await voice.unmute(), media.isHeard(), socket.said]).toEqual([true, true, ['unmute']]);
});

test('a microphone that is taken away shows as muted, and the next press asks for it again', async (context) => {
  const { voice, socket } = await open(context);
  await voice.unmute();
  media.microphones[0]?.stop();
  // Runs `mute`, hence the `mute` between the two `unmute` entries. As `#sentTrackId` stays set,
  // the next press swaps the new track in with `replaceTrack` and adds no second one.
  media.microphones[0]?.onended?.();
  await voice.unmute();
  expect([media.isHeard(), socket.said]).toEqual([true, ['unmute', 'mute', 'unmute']]);
});
