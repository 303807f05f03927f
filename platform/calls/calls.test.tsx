import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { type AudioDevices, InCallAudio } from './in_call_audio';
import { RTCView } from './RTCView';
import { startRingtone, stopRingtone } from './ringtone';
import { ringtoneFile } from './ringtone_sounds';
import { releaseStream, streamAt, streamURL } from './streams';

afterEach(() => {
  stopRingtone();
  InCallAudio.stop();
  vi.restoreAllMocks();
});

const voice = () => new AudioContext().createMediaStreamDestination().stream;
const touch = () => window.dispatchEvent(new Event('pointerup'));

test('the four ringtones are sounds of their own that end in silence', async () => {
  const decoder = new OfflineAudioContext(1, 1, 22_050);
  const lengths = new Set<number>();
  for (const name of ['calm', 'dynamic', 'urgent', 'cheerful']) {
    const sound = await decoder.decodeAudioData(await ringtoneFile(`calls_${name}`).arrayBuffer());
    const samples = sound.getChannelData(0);
    expect(samples.some((level) => level > 0.2)).toBe(true);
    expect(samples.slice(-200).every((level) => Math.abs(level) < 0.01)).toBe(true);
    lengths.add(sound.length);
  }
  expect(lengths.size).toBe(4);
});

test.each([
  ['still rings', () => {}, 2],
  ['has been stopped', stopRingtone, 1],
])('a ringtone that the browser refused, at the next touches when it %s', async (_, meanwhile, tries) => {
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  play.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'));
  startRingtone('calls_calm');
  await new Promise((resolve) => setTimeout(resolve));
  meanwhile();
  touch();
  touch();
  expect(play).toHaveBeenCalledTimes(tries);
});

test('voices follow the chosen output while it is there, and go with the call', async () => {
  const output = (deviceId: string, label: string): MediaDeviceInfo => ({
    deviceId,
    label,
    kind: 'audiooutput',
    groupId: '',
    toJSON() {},
  });
  const speakers = output('default', 'Default - Speakers');
  const outputs = vi.spyOn(navigator.mediaDevices, 'enumerateDevices');
  outputs.mockResolvedValue([speakers, output('b1', 'Bluetooth headset')]);
  const sink = vi.spyOn(HTMLMediaElement.prototype, 'setSinkId').mockResolvedValue();
  let devices: AudioDevices | undefined;
  const listener = InCallAudio.onAudioDeviceChanged((told) => {
    devices = told;
  });
  InCallAudio.start();
  await expect.poll(() => devices?.availableAudioDeviceList).toEqual(['SPEAKER_PHONE', 'BLUETOOTH']);

  await InCallAudio.chooseAudioRoute('BLUETOOTH');
  InCallAudio.play(voice());
  expect([devices?.selectedAudioDevice, sink.mock.lastCall]).toEqual(['BLUETOOTH', ['b1']]);

  outputs.mockResolvedValue([speakers]);
  navigator.mediaDevices.dispatchEvent(new Event('devicechange'));
  await expect.poll(() => devices?.selectedAudioDevice).toBe('SPEAKER_PHONE');
  expect(sink.mock.lastCall).toEqual(['']);
  listener.remove();

  expect(document.querySelectorAll('audio')).toHaveLength(1);
  InCallAudio.stop();
  InCallAudio.play(voice());
  expect(document.querySelectorAll('audio')).toHaveLength(0);
});

test('a stream is drawn by its URL until it is released', async () => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 64 });
  const stream = canvas.captureStream();
  const url = streamURL(stream);
  const { container } = await render(<RTCView streamURL={url} />);
  const drawnWidth = () => {
    canvas.getContext('2d')?.fillRect(0, 0, 8, 8);
    return container.querySelector('video')?.videoWidth;
  };
  await expect.poll(drawnWidth).toBe(64);
  releaseStream(stream);
  expect([stream.active, streamAt(url)]).toEqual([false, undefined]);
});
