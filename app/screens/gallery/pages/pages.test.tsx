/*
 * Runs the document and video pages in a real browser against a test server. Downloads are
 * answered by the tests themselves, so that the states before an answer can be checked too. The
 * video tests read the `video` and `track` elements directly, since playing, pausing and caption
 * modes are the browser's own state. `onShouldHideControls` is one spy shared by all tests, which
 * is why a test that compares its whole list of calls clears it first.
 */
import { pauseLast } from '@platform/media/audio_focus';
import clip from '@server/seed/media/evening.mp4?url';
import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import { openTestDownloads, PDF, testItem } from '@/components/testing/test_downloads';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { CaptionsEnabledContext } from '@/screens/gallery/captions';
import { Footer } from '@/screens/gallery/footer/Footer';
import { DocumentRenderer } from './DocumentRenderer';
import { VideoRenderer } from './VideoRenderer';

const { getServer } = openTestPostScreens({});
const { answer, requests, saved } = openTestDownloads();

const onShouldHideControls = vi.fn();
/**
 * The defaults describe the page with which the gallery was opened. With `index` 1 and no third
 * argument, the page is neither the opening one nor active, so its video stays paused.
 */
const pageOf = (item: GalleryItem, index = 0, activeIndex = 0) => ({
  ...{ item, index, onShouldHideControls, initialIndex: 0, isPageActive: index === activeIndex },
  ...{ width: 390, height: 400 },
});
/**
 * In document order, so the players of two pages can be told apart by their position.
 */
const players = () => [...document.querySelectorAll('video')];
/**
 * An address made from a blob starts with `blob:`, not `http`, so the page treats this video as a
 * local copy and reports a failure without offering a download.
 */
const testVideo = async (values: Partial<GalleryItem> = {}) =>
  testItem('v1', { type: 'video', uri: URL.createObjectURL(await (await fetch(clip)).blob()), ...values });

test('a document opens once from its button, which leaves the controls alone; a tap beside it hides and shows them', async () => {
  const { frame, setConfig } = getServer();
  onShouldHideControls.mockClear();
  await render(frame(<DocumentRenderer {...pageOf(testItem('f1', PDF))} />));
  await button('Open file').click();
  await expect.element(button('Open file')).toBeDisabled();
  await answer('/files/f1', 'plan');
  await expect.poll(saved).toEqual(['plan.pdf: plan']);
  // `expect.element` succeeds at its first match. The fixed wait is what proves that the button is
  // still disabled a second after the answer.
  await new Promise((resolve) => setTimeout(resolve, 1000));
  await expect.element(button('Open file')).toBeDisabled(); // the browser may not show the download yet
  await expect.element(button('Open file')).toBeEnabled();

  await page.getByText('plan.pdf').click();
  await page.getByText('plan.pdf').click();
  // Exactly two calls also show that the earlier press on the button made none.
  expect(onShouldHideControls.mock.calls).toEqual([[true], [false]]);

  await setConfig({ EnableMobileFileDownload: 'false' });
  await expect.element(button('Open file')).not.toBeInTheDocument();
});

test('a document that is opened while it is saved is fetched once, also when one of them is cancelled', async () => {
  const props = pageOf(testItem('f1', PDF));
  const footer = { hideActions: false, hasCaptions: false, captionEnabled: false, onCaptionsPress: () => {} };
  await render(
    getServer().frame(
      <View>
        <DocumentRenderer {...props} height={700} />
        <Footer {...footer} item={props.item} style={{ position: 'absolute', bottom: 0, width: 390 }} />
      </View>,
    ),
  );
  // Measures at the moment of the call, so a position that may still change has to be polled.
  const boxOf = (title: string) => page.getByRole('alert').filter({ hasText: title }).element().getBoundingClientRect();
  await button('Download').click();
  await button('Open file').click();
  const first = boxOf('Downloading...');
  // Coordinates grow downwards: a smaller `bottom` than the other's `top` means that the second
  // box lies wholly above the first.
  expect(boxOf('Opening...').bottom).toBeLessThan(first.top);
  // This cancels the saving, while the opening goes on and keeps the fetch alive. The next press
  // on Download joins that fetch.
  await button('Cancel').last().click();
  await expect.poll(() => boxOf('Opening...').bottom).toBe(first.bottom); // it takes the place of the one that has gone
  await button('Download').click();
  await answer('/files/f1', 'plan');
  // One answer has served both: the file is saved twice, and no second request is left waiting.
  await expect.poll(saved).toEqual(['plan.pdf: plan', 'plan.pdf: plan']);
  expect(requests).toEqual([]);
});

test('the opening video plays and hides the controls, its neighbour waits on a frame, and paging away pauses', async () => {
  const item = await testVideo();
  const pages = (activeIndex: number) =>
    getServer().frame([0, 1].map((index) => <VideoRenderer key={index} {...pageOf(item, index, activeIndex)} />));
  await page.elementLocator(document.body).click({ force: true }); // browsers play sound only after a press
  onShouldHideControls.mockClear();
  const screen = await render(pages(0));
  const [opening, neighbour] = players();
  // A single call shows that the neighbour, which isn't active, has left the shared controls
  // alone.
  await expect.poll(() => onShouldHideControls.mock.calls).toEqual([[true]]);
  await expect.poll(() => neighbour?.currentTime).toBeCloseTo(0.4);
  expect([opening?.paused, neighbour?.paused]).toEqual([false, true]);

  // Paging away and back shows that the pause lasts: the opening video must not resume merely
  // because its page is active again.
  await screen.rerender(pages(1));
  await screen.rerender(pages(0));
  expect([opening?.paused, neighbour?.paused]).toEqual([true, true]);
});

test('the first caption shows while its switch is on; a bad id gives no track, and a missing file no failure', async () => {
  // The id `..` gives no track. `../users/me` does give one, but with its slashes escaped, so it
  // stays a single part of the path.
  const captions = ['..', 'en1', '../users/me'].map((file_id) => ({ title: file_id, language: 'en', file_id }));
  const item = await testVideo({ postProps: { captions } });
  // The page has index 1 and the switch of page 0 is off, so a caption can only show if the page
  // reads the switch at its own index.
  const video = (isOn: boolean) =>
    getServer().frame(
      <CaptionsEnabledContext value={[false, isOn]}>
        <VideoRenderer {...pageOf(item, 1)} />
      </CaptionsEnabledContext>,
    );
  const tracks = () => [...document.querySelectorAll('track')];
  const modes = () => tracks().map(({ src, track }) => `${src.split('/files/')[1]} ${track.mode}`);
  const screen = await render(video(true));
  // The track has to fail first; the video's time then shows that the failure of a caption file
  // doesn't stop the video itself from loading.
  await expect.poll(() => tracks()[0]?.readyState).toBe(HTMLTrackElement.ERROR);
  await expect.poll(() => players()[0]?.currentTime).toBeGreaterThan(0);
  expect(modes()).toEqual(['en1 showing', '..%2Fusers%2Fme disabled']);
  await screen.rerender(video(false));
  expect(modes()).toEqual(['en1 disabled', '..%2Fusers%2Fme disabled']);
});

test('captions that come late show in one language', async () => {
  const item = await testVideo();
  const video = (files: string[]) => {
    const captions = files.map((file_id) => ({ title: file_id, language: file_id, file_id }));
    return getServer().frame(
      <CaptionsEnabledContext value={[true]}>
        <VideoRenderer {...pageOf({ ...item, postProps: { captions } })} />
      </CaptionsEnabledContext>,
    );
  };
  // The player is mounted without tracks first, so the captions reach a video that is already
  // running.
  const screen = await render(video([]));
  await expect.poll(() => players()[0]?.currentTime).toBeGreaterThan(0);
  await screen.rerender(video(['de', 'en']));
  // Leaves time for a late change of the modes, which a poll would miss by passing at the first
  // match.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(Array.from(players()[0]?.textTracks ?? [], ({ mode }) => mode)).toEqual(['showing', 'disabled']);
});

test('a server’s video that doesn’t play offers its download, once', async () => {
  await render(getServer().frame(<VideoRenderer {...pageOf(testItem('v1', { type: 'video', name: 'a.mp4' }))} />));
  await expect.element(page.getByText('This video must be downloaded to play it.')).toBeVisible();
  await button('Download video').click();
  // The download succeeds, but its content is no video. The page switches to the saved copy, fails
  // again and, as the copy is local, shows the other sentence without a button.
  await answer('/files/v1', 'no video either');
  await expect.element(page.getByText('An error occurred while trying to play the video.')).toBeVisible();
  expect(button('Download video').query()).toBeNull();
});

test('a video whose line was cut goes on at its place, and waits there if something was heard meanwhile', async () => {
  const item = await testVideo();
  await page.elementLocator(document.body).click({ force: true }); // browsers play sound only after a press
  await render(getServer().frame(<VideoRenderer {...pageOf(item)} />));
  const [video] = players();
  if (!video) throw new Error('There is no video');
  // Imitates a network error, which has code 2 in browsers. The getter is restored afterwards, so
  // that the player doesn't find the same error again once it has reloaded.
  const cut = async () => {
    const error = vi.spyOn(video, 'error', 'get').mockReturnValue({ code: 2, message: 'cut' } as MediaError);
    video.dispatchEvent(new Event('error'));
    await expect.element(page.getByText('An error occurred while trying to play the video.')).toBeVisible();
    expect(video.paused).toBe(true);
    error.mockRestore();
  };
  // The connection's event makes the page load the video again. A `readyState` above 1 means that
  // there is data for the current position, so the time can be compared.
  const reconnect = async () => {
    WebsocketManagerSingleton.getConnectedSubject(SERVER).next('connected');
    await expect.element(page.elementLocator(video)).toBeVisible();
    await expect.poll(() => video.readyState).toBeGreaterThan(1);
  };
  await expect.poll(() => video.currentTime).toBeGreaterThan(0);
  // Loading resets `playbackRate` to `defaultPlaybackRate`, so both are set; otherwise the clip
  // would run at full speed after the reconnection and might end.
  Object.assign(video, { currentTime: 1, defaultPlaybackRate: 0.1, playbackRate: 0.1 }); // it is short
  await video.requestFullscreen();
  await cut();
  await expect.poll(() => document.fullscreenElement).toBeNull();
  // The rate has gone to 0 and full screen has ended, so neither reason for hiding the controls is
  // left.
  expect(onShouldHideControls).toHaveBeenLastCalledWith(false);
  await reconnect();
  // The cut paused the element, but not by the user's wish, so it plays on.
  expect([video.paused, video.currentTime >= 1]).toEqual([false, true]);
  video.pause();
  await expect.poll(() => onShouldHideControls.mock.lastCall).toEqual([false]);
  await cut();
  await reconnect();
  expect([video.paused, video.currentTime >= 1]).toEqual([true, true]);
  // The test's own call is the first. The second comes from the page once it has stored that the
  // video plays; a cut before that would find the page still paused and prove nothing.
  const play = vi.spyOn(video, 'play');
  await video.play();
  await expect.poll(() => play).toHaveBeenCalledTimes(2); // the page has noticed it
  await cut();
  // Comes between the cut and the reconnection, so the player has to remember the pause while its
  // video can't play.
  pauseLast();
  await reconnect();
  expect([video.paused, video.currentTime >= 1]).toEqual([true, true]);
});
