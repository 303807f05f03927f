import { InCallAudio } from '@platform/calls/in_call_audio';
import { RTCView } from '@platform/calls/RTCView';
import { startRingtone, stopRingtone } from '@platform/calls/ringtone';
import { ringtoneFile } from '@platform/calls/ringtone_sounds';
import { streamURL } from '@platform/calls/streams';
import { resetManagedConfig } from '@platform/device/managed_config';
import { read, remove, write } from '@platform/files/files';
import { LockCover } from '@platform/navigation/LockCover';
import { Navigation } from '@platform/navigation/navigation';
import { alertQueue } from '@platform/react_native/alert';
import clip from '@server/seed/media/evening.mp4?url';
import { StrictMode } from 'react';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { keepLoading, pauseLast } from './audio_focus';
import { FileViewer } from './file_viewer';
import { clearImageCache, finishClearing } from './image_cache';
import { Share } from './share';
import { readSoundLength } from './sound_length';
import { SoundPlayer } from './sound_player';
import { VideoPlayer } from './VideoPlayer';
import { saveVideoFrame } from './video_frame';

const FOLDER = 'file:///cache/media_test/';
const labels = { close: 'Schließen', save: 'Speichern' };
const clipUri = async () => URL.createObjectURL(await (await fetch(clip)).blob());

/** Starts a sound, and gives the element that plays it. */
async function playClip() {
  const on = {
    ...{ onTime: vi.fn(), onLength: vi.fn(), onLoaded: vi.fn() },
    onPaused: vi.fn(),
    onEnd: vi.fn(),
    onError: vi.fn(),
  };
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play');
  const sound = new SoundPlayer(on);
  const uri = await clipUri();
  await page.elementLocator(document.body).click({ force: true }); // sound plays only after a press
  const start = () => sound.play(uri, { at: 0.5, isSound: false });
  start();
  await expect.poll(() => on.onTime.mock.lastCall?.[0]).toBeGreaterThan(0.5);
  return { start, on, audio: play.mock.contexts[0] as HTMLMediaElement };
}

afterEach(async () => {
  Navigation.reset();
  vi.restoreAllMocks();
  await remove(FOLDER);
});

test('a frame is stored, also of a video that ends before its time, and after those that have none', async () => {
  const broken = saveVideoFrame(URL.createObjectURL(new Blob(['no video'])), 1000, `${FOLDER}broken.jpg`);
  await expect(broken).rejects.toThrow("can't be read");
  const sound = URL.createObjectURL(ringtoneFile('calls_calm'));
  const loads = vi.spyOn(HTMLMediaElement.prototype, 'load');
  for (const name of ['first', 'again'])
    await expect(saveVideoFrame(sound, 1000, `${FOLDER}${name}.jpg`)).rejects.toThrow('no picture');
  expect(loads).toHaveBeenCalledOnce();
  const side = vi.spyOn(HTMLVideoElement.prototype, 'videoWidth', 'get').mockReturnValue(300_000);
  await expect(saveVideoFrame(await clipUri(), 1000, `${FOLDER}huge.jpg`)).rejects.toThrow('no picture');
  side.mockRestore();
  const { path, width, height } = await saveVideoFrame(await clipUri(), 3_600_000, `${FOLDER}frame.jpg`);
  const picture = await createImageBitmap(await read(path));
  expect([picture.width, picture.height]).toEqual([width, height]);
});

test('what rings and a call pause a sound, which no headset starts again', async () => {
  const { start, audio, on } = await playClip();
  for (const begin of [() => startRingtone('calls_calm'), () => InCallAudio.start()]) {
    start();
    begin();
    expect(audio.paused).toBe(true);
    await expect.poll(() => on.onPaused).toHaveBeenCalled();
    await audio.play().catch(() => {});
    await expect.poll(() => audio.paused).toBe(true);
  }
  stopRingtone();
  InCallAudio.stop();
});

test('a sound whose line was cut goes on at its place, unless something has paused it meanwhile', async () => {
  const { start, audio, on } = await playClip();
  const load = vi.spyOn(audio, 'load');
  const cut = (meanwhile: () => void) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const error = vi.spyOn(audio, 'error', 'get').mockReturnValue({ code: 2 } as MediaError);
    const place = vi.spyOn(audio, 'currentTime', 'get').mockReturnValue(0); // as in WebKit
    for (const name of ['error', 'timeupdate']) audio.dispatchEvent(new Event(name));
    meanwhile();
    place.mockRestore();
    vi.advanceTimersByTime(5000);
    error.mockRestore();
    vi.useRealTimers();
  };
  cut(() => {});
  expect([load.mock.calls.length, audio.paused]).toEqual([1, false]);
  await expect.poll(() => audio.readyState).toBeGreaterThan(1);
  expect(audio.currentTime).toBeGreaterThan(0.5);
  cut(pauseLast);
  expect([load.mock.calls.length, audio.paused]).toEqual([1, true]);
  expect(on.onError).not.toHaveBeenCalled();
  start();
  expect(audio.paused).toBe(false);
});

test('a sound whose line was cut stands still, though more of it was loaded, and isn’t paused by that', async () => {
  const { audio, on } = await playClip();
  vi.spyOn(audio, 'error', 'get').mockReturnValue({ code: 2 } as MediaError);
  audio.dispatchEvent(new Event('error')); // Chromium plays on, as Firefox does
  const { currentTime } = audio;
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(audio.currentTime).toBeCloseTo(currentTime, 1);
  expect(on.onPaused).not.toHaveBeenCalled();
  pauseLast();
  await expect.poll(() => on.onPaused).toHaveBeenCalled();
});

test('few sounds at once are asked for their length', async () => {
  const uri = await clipUri();
  const isWanted = vi.fn(() => true);
  const lengths = Array.from({ length: 8 }, () => readSoundLength(uri, isWanted));
  expect(isWanted).toHaveBeenCalledTimes(3);
  const [length = 0] = await Promise.all(lengths);
  expect(length).toBeGreaterThan(1);
  expect(isWanted).toHaveBeenCalledTimes(8);
  expect(await readSoundLength(uri, () => false)).toBeUndefined();
});

test('a video neither plays on nor stays in full screen above a lock', async () => {
  const screen = await render(<VideoPlayer uri={await clipUri()} paused={false} />);
  const video = screen.container.querySelector('video');
  await page.elementLocator(document.body).click({ force: true });
  await video?.requestFullscreen();
  await video?.play();
  const cover = await render(<LockCover />);
  await expect.poll(() => document.fullscreenElement).toBeNull();
  expect(video?.paused).toBe(true);

  await cover.unmount();
  const still = await render(<VideoPlayer uri={await clipUri()} paused />);
  await page.elementLocator(document.body).click({ force: true });
  await still.container.querySelector('video')?.requestFullscreen();
  await render(<LockCover />);
  await expect.poll(() => document.fullscreenElement).toBeNull();
});

test('a video loads as long as it is on the page', async () => {
  const screen = await render(<VideoPlayer uri={await clipUri()} paused />, { wrapper: StrictMode });
  const video = screen.container.querySelector('video');
  await expect.poll(() => video?.readyState).toBeGreaterThan(0);
  await screen.unmount();
  expect(video?.networkState).toBe(HTMLMediaElement.NETWORK_EMPTY);
});

test('the service worker stays awake while a picture or a paused video loads, and no longer', async () => {
  const postMessage = vi.fn();
  vi.spyOn(navigator.serviceWorker, 'controller', 'get').mockReturnValue({ postMessage } as unknown as ServiceWorker);
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  keepLoading();
  const isWoken = () => {
    postMessage.mockClear();
    vi.advanceTimersByTime(25_000);
    return postMessage.mock.calls.length > 0;
  };
  const screen = await render(<VideoPlayer uri={URL.createObjectURL(new MediaSource())} paused />);
  expect(isWoken()).toBe(true);
  await screen.rerender(<VideoPlayer uri={await clipUri()} paused />);
  await render(<RTCView streamURL={streamURL(document.createElement('canvas').captureStream())} />);
  await expect.poll(isWoken).toBe(false);
  vi.spyOn(document, 'images', 'get').mockReturnValue([
    { complete: false },
  ] as unknown as HTMLCollectionOf<HTMLImageElement>);
  expect(isWoken()).toBe(true);
});

test('pictures that couldn’t be cleared at a logout are cleared at a later start', async () => {
  const ask = vi.spyOn(window, 'fetch').mockRejectedValueOnce(new TypeError('No line'));
  await expect(clearImageCache()).rejects.toThrow('No line');
  ask.mockResolvedValue(new Response(null, { status: 204 }));
  for (const _start of [1, 2]) await finishClearing();
  expect(ask).toHaveBeenCalledTimes(2);
});

test('the viewer shows a text as text until it is closed', async () => {
  const onDismiss = vi.fn();
  await write(`${FOLDER}notes-1.txt`, '<b>High water</b>');
  await FileViewer.open(`${FOLDER}notes-1.txt`, { displayName: 'notes.txt', labels, onDismiss });
  await expect.element(page.getByRole('dialog', { name: 'notes.txt' })).toHaveTextContent('<b>High water</b>');
  expect(onDismiss).not.toHaveBeenCalled();
  await page.getByRole('button', { name: labels.close }).click();
  await expect.poll(() => onDismiss).toHaveBeenCalledOnce();
  expect(document.querySelector('dialog')).toBeNull();
});

test('the viewer gives way to a login and to what a tapped notification opens, but not to a banner or a turned window', async () => {
  await write(`${FOLDER}notes.txt`, 'High water');
  const isOpen = () => document.querySelector('dialog') !== null;
  await Navigation.setRoot({ name: 'Home' });
  await FileViewer.open(`${FOLDER}notes.txt`, { labels });
  await Navigation.showOverlay({ name: 'Banner' });
  await Navigation.push({ name: 'Conversation' });
  await Navigation.popToRoot();
  await new Promise(requestAnimationFrame);
  expect(isOpen()).toBe(true);
  await Navigation.setRoot({ name: 'Login' });
  await expect.poll(isOpen).toBe(false);

  await FileViewer.open(`${FOLDER}notes.txt`, { labels });
  await Navigation.showModal({ name: 'Login to another server' });
  await expect.poll(isOpen).toBe(false);

  await FileViewer.open(`${FOLDER}notes.txt`, { labels });
  navigator.serviceWorker.dispatchEvent(new MessageEvent('message', { data: { tapped: {} } }));
  await expect.poll(isOpen).toBe(false);
});

test('thousands of marks on a letter don’t hold up the viewer', async () => {
  await write(`${FOLDER}notes.txt`, `High wa${'\u1088'.repeat(8000)}ter`);
  await FileViewer.open(`${FOLDER}notes.txt`, { labels });
  expect(document.querySelector('pre')?.textContent).toBe(`High wa${'\u1088'.repeat(30)}ter`);
  await page.getByRole('button', { name: labels.close }).click();
});

test('a text can be selected, unless the company forbids copying', async () => {
  await write(`${FOLDER}notes.txt`, 'High water');
  for (const copyAndPasteProtection of ['true', 'false']) {
    vi.spyOn(Storage.prototype, 'getItem').mockReturnValue(JSON.stringify({ copyAndPasteProtection }));
    resetManagedConfig();
    await FileViewer.open(`${FOLDER}notes.txt`, { labels });
    const text = page.getByText('High water');
    getSelection()?.selectAllChildren(text.element());
    expect(getSelection()?.toString()).toBe(copyAndPasteProtection === 'true' ? '' : 'High water');
    await page.getByRole('button', { name: labels.close }).click();
  }
});

test.each([
  ['UTF-8', new TextEncoder().encode('Stück €')],
  ['Windows-1252', Uint8Array.from([0x53, 0x74, 0xfc, 0x63, 0x6b, 0x20, 0x80])],
  ['UTF-16', Uint16Array.from([...'\uFEFFStück €'].map((char) => char.charCodeAt(0)))],
])('a table in %s keeps its letters', async (_, bytes) => {
  await write(`${FOLDER}costs.csv`, new Blob([bytes]));
  await FileViewer.open(`${FOLDER}costs.csv`, { labels });
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Stück €');
  await page.getByRole('button', { name: labels.close }).click();
});

test.each(['page.html', 'plan.pdf', 'broken.png'])('the viewer hands %s to the downloads', async (name) => {
  const press = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
  const onDismiss = vi.fn();
  await expect(FileViewer.open(FOLDER + name, { labels })).rejects.toThrow('no such file');
  await write(FOLDER + name, '<script></script>');
  await FileViewer.open(FOLDER + name, { labels, onDismiss });
  expect(press.mock.contexts).toMatchObject([{ download: name }]);
  await expect.poll(() => onDismiss).toHaveBeenCalledOnce();
});

test('a file that the browser refuses to share is saved; without a fresh press the user is asked for one', async () => {
  const refuse = async () => {
    throw new DOMException('Permission denied', 'NotAllowedError');
  };
  const share = vi.fn<Navigator['share']>(refuse);
  Object.assign(navigator, { share, canShare: () => true });
  onTestFinished(() => void ['share', 'canShare'].map((name) => Reflect.deleteProperty(navigator, name)));
  const isActive = vi.spyOn(navigator.userActivation, 'isActive', 'get').mockReturnValue(true);
  const download = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
  await write(`${FOLDER}tides.zip`, 'High water');
  const files = { urls: [`${FOLDER}tides.zip`] };
  expect(await Share.open(files)).toBe('saved');
  share.mockRejectedValueOnce(new TypeError('No such files'));
  expect(await Share.open(files)).toBe('saved');
  expect(download).toHaveBeenCalledTimes(2);

  isActive.mockReturnValue(false);
  share.mockImplementationOnce(refuse).mockResolvedValue();
  const sharing = Share.open(files);
  await expect.poll(() => alertQueue.first()?.buttons.length).toBe(2);
  const alert = alertQueue.first();
  const button = alert?.buttons.at(-1);
  if (alert && button) alertQueue.answer(alert, button);
  expect(await sharing).toBe('shared');

  // Chromium also looks at the type, which the app's own files lack if their ending says nothing to the browser.
  await write(`${FOLDER}newer.log`, 'Started');
  await Share.open({ urls: [`${FOLDER}newer.log`], filenames: ['newer.txt'] });
  expect(share.mock.lastCall?.[0]?.files).toMatchObject([{ name: 'newer.txt', type: 'text/plain' }]);
});
