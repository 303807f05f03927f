/*
 * Holds the journeys that the Firefox and WebKit tests run, each with its own way to open a
 * browser, and the helpers for them. A journey starts a host for the built app and opens a phone
 * on a new profile. Both clean up when the test ends, so they must be called within one. Bob acts
 * through the browser, while ann and some checks use the chat server's API. That server is shared
 * by the tests of a run, so posts of one journey remain for the next.
 */
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { seedFile } from '@server/seed/files';
import { TestServer } from '@server/testing/test_server';
import { expect, onTestFinished, test } from 'vitest';
import type { ApiPost } from '@/types/post';
import { Host } from '../../host/host';
import { BadLine } from '../bad_line';
import { freePort } from '../hosted_app';
import { type Driver, until } from './driver';
import { byId, byLabel, byText, Phone, type Target } from './phone';

type OpenBrowser = (profile: string) => Promise<Driver>;

const chat = new TestServer();

const COMPOSER = byLabel('Write to Showroom');
/** More bytes than WebKit takes for the name of a file. */
const PICTURE = `${'гавань'.repeat(23)}.png`;
const THUMBNAIL: Target = [`[data-testid="files"] [aria-label="${PICTURE}"]`];

/** Adds the tests that every browser must pass. */
export function testJourneys(openBrowser: OpenBrowser) {
  test('one signs in, reads, writes and looks at a picture, and all is there offline', async () => {
    const host = await startHost();
    const phone = await openPhone(openBrowser);
    await phone.open(host.origin);
    await signIn(phone);

    await phone.pressFor(byText('Showroom'), () => phone.has(COMPOSER));
    await phone.shows('And this one has reactions.');
    // Text can be selected in the composer, but not in the list of files.
    expect(await phone.run(findSelectable, [COMPOSER[0], byId('files')[0]])).toEqual([true, false]);

    await attachPicture(phone);
    await phone.type(COMPOSER, 'Cast off at nine');
    const ann = await chat.signIn('ann');
    const { id } = await ann.channel('showroom');
    const findSent = async () => {
      const { posts } = await ann.ask<{ posts: Record<string, ApiPost> }>('GET', `/channels/${id}/posts`);
      return Object.values(posts).find(({ message }) => message === 'Cast off at nine');
    };
    // The press counts once the server has the post. `pressFor` asks this before it presses again,
    // so a slow page doesn't send twice.
    await phone.pressFor(byLabel('Send message'), async () => Boolean(await findSent()));
    const { length } = seedFile('boats.png').content;
    // The long name must arrive whole: 23 times 6 letters and ".png" make 142 characters, or 280
    // bytes in UTF-8.
    expect((await findSent())?.metadata?.files).toMatchObject([{ name: PICTURE, size: length }]);

    await ann.post(id, 'Aye, at nine');
    await phone.shows('Aye, at nine');

    await phone.pressFor(THUMBNAIL, () => phone.has(byId('gallery.pager')));
    await until('the picture', () => phone.run(hasPicture, byId('gallery.pager')[0]));

    await phone.open(`${host.origin}/?another`);
    await phone.shows('Aye, at nine');

    // Only a complete copy can open the app once its host has stopped. The chat server isn't
    // stopped.
    await until('the offline copy', () => phone.run(hasOfflineCopy));
    await host.stop();
    await phone.open(host.origin);
    await phone.shows('Cast off at nine');
  });

  test('a first visit gets through, whatever a proxy has sent in place of the code', async () => {
    const { line, origin } = await startHost();
    const phone = await openPhone(openBrowser);
    // The line has to be harmed before the first visit, while the browser has none of the code
    // yet.
    line.harm(/^\/assets\/(index|react)-/, 'page');
    line.harm(/^\/assets\/(start|login)-/, 'cut');
    line.harm(/^\/assets\/(login_home|home)-/, 'page', 2);
    await phone.open(origin);
    await phone.press(['#stuck a']);
    await signIn(phone);
  });
}

/**
 * Hosts the built app behind a line that a test can harm. The port is chosen first, because the
 * host's rules contain the origin.
 */
export async function startHost() {
  const port = await freePort();
  const origin = `http://localhost:${port}`;
  const rules = { origins: [origin], servers: [chat.url], anyPublic: false };
  const line = new BadLine();
  const host = line.leadTo(new Host({ ...rules, files: 'build/app', managed: {} }));
  await once(host.listen(port, '127.0.0.1'), 'listening');
  // `close` alone would wait for connections that a browser keeps open. This runs again at the end
  // of a test that has already called it.
  const stop = async () => host.close().closeAllConnections();
  onTestFinished(stop);
  return { line, origin, stop };
}

/**
 * Vitest runs these clean-ups in reverse order: first the page of a failed test is read, then the
 * browser ends, and last its profile is removed. Another order would read from a dead browser, or
 * delete files still in use.
 */
export async function openPhone(openBrowser: OpenBrowser) {
  const profile = await mkdtemp(join(tmpdir(), 'engine-'));
  onTestFinished(() => rm(profile, { recursive: true, force: true, maxRetries: 10 }));
  const phone = new Phone(await openBrowser(profile));
  onTestFinished(async ({ task }) => {
    if (task.result?.state === 'fail') console.error('The page says:', await phone.text().catch(String));
  });
  return phone;
}

/**
 * Expects the form for a new server on the screen, and ends when the first channels are shown.
 */
async function signIn(phone: Phone) {
  await phone.type(byId('server_form.server_url.input'), chat.url);
  await phone.type(byId('server_form.server_display_name.input'), 'Harbour');
  await phone.press(byId('server_form.connect.button'));
  await phone.type(byId('login_form.username.input'), 'bob');
  await phone.type(byId('login_form.password.input'), 'secret');
  await phone.pressFor(byId('login_form.signin.button'), async () => (await phone.text()).includes('Town Square'));
}

/** Attaches a picture. No driver reaches the system's file chooser, so the page answers in its place. */
async function attachPicture(phone: Phone) {
  // The code travels as text and its arguments as JSON, so the picture goes as an array of
  // numbers.
  await phone.run(
    (name, content) => {
      // Safari had no `createWritable` before iOS 26.
      if (navigator.userAgent.includes('iPhone'))
        Reflect.deleteProperty(FileSystemFileHandle.prototype, 'createWritable');
      HTMLInputElement.prototype.click = function (this: HTMLInputElement) {
        const chosen = new DataTransfer();
        chosen.items.add(new File([new Uint8Array(content)], name, { type: 'image/png' }));
        this.files = chosen.files;
        // Setting `files` from a script fires no event, so the page has to be told.
        this.dispatchEvent(new Event('change'));
        HTMLInputElement.prototype.click = () => {}; // a second press attaches nothing more
      };
    },
    PICTURE,
    [...seedFile('boats.png').content],
  );
  // The item appears before its upload is done, hence the second wait.
  await phone.pressFor(byLabel('Attach a file'), () => phone.has(['[data-testid^="uploads.item"]']));
  await until('the upload', () => phone.has(byId('uploads.item.sent')));
}

/**
 * Runs in the page. Tells which elements' text can be selected. Firefox gives "auto" for an element that does as its
 * parent.
 */
function findSelectable(selectors: string[]) {
  // Climbs while the value is "auto": a span with "auto" in a parent with "none" gives false.
  // Above the root there is no element, `value` is null and the answer is true.
  const isSelectable = (element: Element | null): boolean => {
    const value = element && getComputedStyle(element).getPropertyValue('-webkit-user-select');
    return value === 'auto' ? isSelectable(element?.parentElement ?? null) : value !== 'none';
  };
  return selectors.map((selector) => isSelectable(document.querySelector(selector)));
}

/** Runs in the page. */
export const hasOfflineCopy = async () => Boolean(await caches.match('/index.html'));

/** Runs in the page. */
const hasPicture = (selector: string) =>
  [...document.querySelectorAll<HTMLImageElement>(`${selector} img`)].some(
    ({ src, naturalWidth }) => !src.startsWith('data:') && naturalWidth > 0,
  );
