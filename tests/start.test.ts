/*
 * Starts the app under many conditions, such as a failing server, a full disk, a second window or
 * a hidden page, and checks what people get to see. All tests share one app and its browser, so
 * whatever a test changes there has to be undone before the next. Before each test bob's session
 * is stored anew through the app's own client, and the test then loads the page itself. Where the
 * order of sights matters, watchFrames records them in the page and the test polls the record.
 */
import { TestServer } from '@server/testing/test_server';
import type { Page } from 'playwright';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { closeHints } from './hints';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
const other = new TestServer();
let app: HostedApp;

beforeAll(async () => {
  app = await HostedApp.start([chat.url, other.url], { device: 'reducedMotion' });
});
afterAll(() => app.close());

/** Each test begins with a session, but without data. */
beforeEach(async () => {
  // The code in the page below uses the global parts, so this has to come first.
  await app.openParts();
  await app.page.evaluate(async (url) => {
    localStorage.clear(); // the servers have forgotten all sessions, and a start would tell of that
    const { client } = await parts.getOrCreateAPIClient(url);
    await new parts.Client(client).login('bob', 'secret');
  }, chat.url);
});

/** What people see, frame by frame, from now on and after a reload: the still picture, parts of the app, or a screen. */
async function watchFrames(page: Page) {
  // This function is sent to the page as source text, so it can use nothing from outside itself.
  const watch = () => {
    const sights: string[] = [];
    const look = () => {
      // A later child of the root lies above the earlier ones, so the last one is the screen on
      // top.
      const top = [...document.querySelectorAll<HTMLElement>('#root > [data-testid]')].at(-1);
      const has = (selector: string) => Boolean(top?.querySelector(selector)?.checkVisibility());
      const parts = {
        list: has('[data-testid="channel_list.categories"] h2 + div button'),
        posts: has('[data-testid=reverse_list] li + li'),
        composer: has('textarea'),
        moving: Boolean(top?.getAnimations().length),
      };
      const seen = Object.entries(parts).flatMap(([name, isThere]) => (isThere ? name : []));
      // Without a screen, or with one that is still transparent, people see the picture. Otherwise
      // the visible parts are joined: no list, but posts and a composer, gives “posts composer”. A
      // screen with none of the parts gives its test id, such as “Login”.
      const sight = !top || top.style.opacity === '0' ? 'picture' : seen.join(' ') || top.dataset.testid || '';
      // Only changes are kept, so sixty equal frames in a row leave one entry.
      if (sight !== sights.at(-1)) sights.push(sight);
      requestAnimationFrame(look);
    };
    look();
    Object.assign(globalThis, { sights });
  };
  // The init script runs in each later load before the app's code and begins with an empty list;
  // the evaluate below covers the page as it is now. The function returned reads whichever list
  // the current load has.
  await page.addInitScript(watch);
  await page.evaluate(watch);
  return () => page.evaluate(() => (globalThis as unknown as { sights: string[] }).sights);
}

/** Waits for a screen, whichever comes first. */
const isOpen = (page: Page) => page.locator('#root > [tabindex="-1"]').first().waitFor();

test('a server that does not answer keeps its session, and opens at the next try', async () => {
  await chat.control('fault', { method: 'GET', path: '/config/client', status: 503 });
  const { page } = app;
  await page.goto(app.origin);
  await page.getByRole('heading', { name: 'Error Upgrading' }).waitFor();
  // Reading the texts doesn't wait for them, so the heading has to come first. The exact list also
  // shows that no further button is offered.
  expect(await page.getByRole('button').allTextContents()).toEqual(['Retry', 'Delete the data of this server']);
  await page.getByRole('button', { name: 'Retry' }).tap();
  await isOpen(page);
});

test('a websocket that was sent to a wrong address comes back when the server has been mended', async () => {
  await chat.control('config', { WebsocketURL: 'ws://localhost:9' });
  const { page } = app;
  await page.goto(app.origin);
  await page.getByText('Town Square').first().waitFor();
  await page.waitForTimeout(2000); // until the loads of the start are over
  await chat.control('config', { WebsocketURL: null });
  const ann = await chat.signIn('ann');
  const boats = await ann.channel('boats');
  // Ann makes the change on the server after the page has done its loads, so the page has to hear
  // of it through the websocket.
  await ann.ask('PUT', `/channels/${boats.id}/patch`, { display_name: 'Heard again' });
  await page.getByText('Heard again').waitFor();
});

test('the newest window has the app, and an older one takes it back when asked', async () => {
  // Both pages belong to one browser context and so share storage and locks.
  const [first, second] = [app.page, await app.context.newPage()];
  await first.goto(app.origin);
  await isOpen(first);
  await second.goto(app.origin);
  await isOpen(second);
  await first.getByRole('heading', { name: 'The app is open in another window' }).waitFor();

  await first.bringToFront();
  await first.getByRole('button', { name: 'Use it here' }).tap();
  await isOpen(first);
  await second.getByRole('button', { name: 'Use it here' }).waitFor();
  // The first page is used by the tests that follow, so it must be the one that ends up with the
  // app.
  await second.close();
});

test('a page that is kept for “back” lets go of the databases, and returns anew, without a text that was sent meanwhile', async () => {
  const { page } = app;
  // Sends the events that a browser sends when it keeps a page and shows it again. The page itself
  // runs on all the while.
  const turn = (type: string) =>
    page.evaluate((type) => dispatchEvent(new PageTransitionEvent(type, { persisted: true })), type);
  // The query covers the whole origin, so another window with the app open would show up here too.
  const locks = () => page.evaluate(async () => (await navigator.locks.query()).held?.map(({ name }) => name));
  const composer = page.getByRole('textbox', { name: 'Write to Showroom' });
  await page.goto(app.origin);
  await page.getByText('Showroom').first().tap();
  await composer.fill('Cast off at nine');
  // A kept page has no timers. Here the one that keeps the text would go on, and bring it back later.
  await page.waitForFunction(() => JSON.stringify(localStorage).includes('Cast off at nine'));
  expect(await locks()).toContain('databases');
  await turn('pagehide');
  await expect.poll(locks, { timeout: 10_000 }).not.toContain('databases');
  await page.evaluate(() => localStorage.clear()); // as if the next page had sent the message
  // The returning page loads itself anew. The wait for that starts before the event is sent, or
  // the load could be missed.
  await Promise.all([page.waitForEvent('load'), turn('pageshow')]);
  await composer.waitFor();
  expect(await composer.inputValue()).toBe('');
  await page.getByRole('button', { name: 'Back' }).tap();
  await composer.waitFor({ state: 'detached' });
  await page.waitForTimeout(500); // until it is stored that no channel is open
});

test('a full disk says so, and with room the app opens again', async () => {
  const { context, origin, page } = app;
  const browser = await context.newCDPSession(page);
  // Leaves the origin a single byte. This goes through the DevTools protocol, which only Chromium
  // browsers speak.
  await browser.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });
  await page.goto(origin);
  await page.getByText('The disk may be full').waitFor();
  // Without a size the limit is lifted again. The tests that follow need that as well, since they
  // use the same browser.
  await browser.send('Storage.overrideQuotaForOrigin', { origin });
  await page.getByRole('button', { name: 'Retry' }).tap();
  await isOpen(page);
});

test('a browser that is too old and a private window each hear their own reason', async () => {
  for (const [script, reason] of [
    ['delete AbortSignal.any', 'This browser is too old.'],
    ['navigator.storage.getDirectory = () => Promise.reject(new DOMException("", "UnknownError"))', 'a private window'],
  ] as const) {
    // An init script stays with its page, so each case gets a page of its own, and the shared one
    // remains as it was.
    const page = await app.context.newPage();
    await page.addInitScript(script);
    await page.goto(app.origin);
    await page.getByText(reason).waitFor();
    await page.close();
  }
});

test('whoever isn’t signed in waits for no database', async () => {
  await app.page.evaluate((url) => parts.credentials.remove(url), chat.url);
  const page = await app.context.newPage();
  await page.addInitScript(() => {
    // A worker that takes messages and never answers: whatever waits for a database in it would
    // wait for ever. That the address can still be filled in shows that the form doesn't.
    Object.assign(globalThis, {
      Worker: class extends EventTarget {
        postMessage() {}
      },
    });
  });
  await page.goto(app.origin);
  await page.getByRole('textbox', { name: 'Enter Server URL' }).fill(chat.url);
  await page.close();
});

test('where the host names the server, its login is the first thing to be seen', async () => {
  await app.page.evaluate((url) => parts.credentials.remove(url), chat.url);
  Object.assign(app.managed, { serverUrl: chat.url, serverName: 'Harbour', allowOtherServers: 'false' });
  // The values belong to the shared app and would lead later tests to this login. They are removed
  // from the same object, also when the test fails.
  onTestFinished(() => {
    for (const name of Object.keys(app.managed)) delete app.managed[name];
  });
  const sights = await watchFrames(app.page);
  await app.page.goto(app.origin);
  await app.page.getByRole('textbox', { name: 'Password' }).waitFor();
  // An address form shown for even one recorded frame would stand between the two.
  await expect.poll(sights).toEqual(['picture', 'Login']);
});

test('nothing is drawn in pieces: the picture stays until the list or the open channel is whole', async () => {
  const { page } = app;
  await page.goto(app.origin);
  await page.getByText('Town Square').first().waitFor();
  await page.waitForTimeout(2000); // until the loads of the first start are over
  const sights = await watchFrames(page);
  await page.reload();
  await page.getByText('Town Square').first().waitFor();
  await expect.poll(sights).toEqual(['picture', 'list']);

  await page.getByRole('button', { name: 'Boats' }).tap();
  await page.getByRole('textbox', { name: 'Write to Boats' }).waitFor();
  await page.reload();
  await page.getByRole('textbox', { name: 'Write to Boats' }).waitFor();
  await expect.poll(sights).toEqual(['picture', 'posts composer']);

  // The encoding keeps the channel's whole address, with its colon and slashes, inside the one
  // query value.
  await page.goto(`${app.origin}/link?to=${encodeURIComponent(`${chat.url}/harbour/channels/town-square`)}`);
  await page.getByRole('textbox', { name: 'Write to Town Square' }).waitFor();
  await expect.poll(async () => (await sights())[1]).toBe('posts composer'); // and no list before it

  await page.evaluate(() => history.back());
  await app.addServer(other.url, 'Pier', 'ann');
  await page.getByText('Town Square').first().waitFor();
  // Adding a server brings further sights before these, so only the last two count: the picture
  // has to cover the change until the new list is whole.
  await expect.poll(async () => (await sights()).slice(-2)).toEqual(['picture', 'list']);
  onTestFinished(await closeHints(page)); // adding a server may have been quicker than the hint of its list
  await page.getByTestId('channel_list.servers.server_icon').tap();
  await page.getByTestId(`server_item.${chat.url}`).tap();
  // The entry vanishes when the list of servers closes. Before that, the sights could still end
  // with those of the server just left.
  await page.getByTestId(`server_item.${chat.url}`).waitFor({ state: 'detached' });
  await expect.poll(async () => (await sights()).slice(-2)).toEqual(['picture', 'list']);
});

test('a page that starts unseen opens the last channel only when somebody looks, without a sight of the list', async () => {
  const { page } = app;
  await page.goto(app.origin);
  await page.getByRole('button', { name: 'Boats' }).tap();
  const composer = page.getByRole('textbox', { name: 'Write to Boats' });
  await composer.waitFor();
  await page.waitForTimeout(2000); // until the loads of the first start are over

  const unseen = await app.context.newPage();
  await unseen.addInitScript(() => {
    // The property on the document itself hides the browser's own getter, which sits on the
    // prototype. It has to be configurable, or it couldn't be deleted later.
    Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true });
  });
  await unseen.goto(app.origin);
  // The list is in the document but not yet shown, so waiting for it to be visible would fail.
  await unseen.getByText('Town Square').first().waitFor({ state: 'attached' });
  await unseen.waitForTimeout(4000); // longer than the screens of a start stay unseen at most
  const unseenComposer = unseen.getByRole('textbox', { name: 'Write to Boats' });
  expect(await unseenComposer.count()).toBe(0);

  // The watch begins while the page still counts as hidden, so its first entry has to be the
  // picture even though the list is loaded.
  const sights = await watchFrames(unseen);
  await unseen.evaluate(() => {
    // Deleting the property brings the browser's own value back. The browser has noticed no
    // change, so the event has to be sent by hand.
    Reflect.deleteProperty(document, 'visibilityState');
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await expect.poll(sights).toEqual(['picture', 'posts composer']);
  await unseen.close();
});
