// Neither what others write nor damage to the device's storage may keep anybody out.
import { TestServer } from '@server/testing/test_server';
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { urlSafeBase64Encode } from '@/utils/server/security';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
let app: HostedApp;
let page: Page;
let errors: string[];

beforeEach(async () => {
  app = await HostedApp.start([chat.url], { device: 'timeZone' });
  page = app.page;
  // Starts empty for each test, so an error counts against the test whose page threw it.
  errors = [];
  page.on('pageerror', ({ message }) => errors.push(message));
});
afterEach(() => app.close());

const showsHome = () => page.getByText('Town Square').first().waitFor();

async function signIn(name: string) {
  await app.signIn(chat.url, name);
  await showsHome();
}

test('values of the wrong type count as absent, also at the next start', async () => {
  const [ann, bob] = await Promise.all([chat.signIn('ann'), chat.signIn('bob')]);
  // The status is valid JSON, so parsing it succeeds; it is the number and the object inside,
  // where strings belong, that have to be noticed.
  await ann.ask('PUT', '/users/me/patch', { props: { customStatus: '{"emoji":1,"text":{}}' } });
  const direct = await ann.ask<{ id: string }>('POST', '/channels/direct', [ann.id, bob.id]);
  await ann.post(direct.id, 'hello');
  const theme = { user_id: bob.id, category: 'theme', name: '', value: '{"sidebarBg":5}' };
  await bob.ask('PUT', '/users/me/preferences', [theme]);
  // `__proto__` is a harsh choice for a status: looked up in a plain object it yields
  // Object.prototype instead of undefined, so a fallback for unknown keys wouldn't apply. The high
  // count keeps the answer the same through the sign-in and the reload.
  await chat.control('fault', { path: '/status/ids', body: [{ user_id: ann.id, status: '__proto__' }], times: 99 });

  await signIn('bob');
  // The first start may have stored the odd values, so the second one has to cope with them coming
  // from the device as well.
  await page.reload();
  await page.getByTestId('user_status.indicator.__proto__').first().waitFor();
  const { id: team_id } = await bob.ask<{ id: string }>('GET', '/teams/name/harbour');
  const category = { id: 'odd', team_id, type: '__proto__', display_name: 'Oddities', channel_ids: [] };
  const data = { team_id, category: JSON.stringify(category) };
  // This odd category arrives as an event while the app runs, which is another way in than the
  // answers to requests above. The category is JSON inside the event's data, hence the stringify.
  await chat.control('event', { event: 'sidebar_category_created', data, broadcast: { team_id } });
  await page.getByText('Oddities').waitFor();
  expect(errors).toEqual([]);
});

test('a session that can’t be decrypted leads to the sign-in', async () => {
  await signIn('ann');
  await app.openParts();
  await page.evaluate(async () => {
    const opening = indexedDB.open('credentials');
    await new Promise((resolve) => opening.addEventListener('success', resolve));
    const losing = opening.result.transaction('keys', 'readwrite').objectStore('keys').clear();
    // Waits for the transaction rather than the request, since the keys are gone for good only
    // when it completes.
    await new Promise((resolve) => losing.transaction?.addEventListener('complete', resolve));
  });
  await signIn('ann');
});

test('without the app’s own database a server still opens, offline too', async () => {
  await signIn('ann');
  await app.openParts();
  await page.evaluate(() => parts.deleteFile('app.db'));
  // With the host stopped, the next load has to make do with what the browser keeps, apart from
  // the database just deleted.
  await app.stopHost();
  await page.goto(app.origin);
  await showsHome();
});

/** What the browser's layer for SQLite writes before each file. Its path comes first. */
const HEAD_BYTES = 4096;

/** Takes the second half of a database, as a disk that fails may do. */
async function cutInHalf(file: string) {
  await app.openParts();
  await page.evaluate(async (name) => {
    const { database } = await parts.openPosts(name);
    await database.vacuum();
    await database.close(); // moves all into the file itself
  }, file);
  await app.openParts(); // the former page held the files
  const isCut = await page.evaluate(
    async ({ name, head }) => {
      const root = await navigator.storage.getDirectory();
      const folder = await (await root.getDirectoryHandle('databases')).getDirectoryHandle('.opaque');
      for await (const handle of folder.values()) {
        if (!(handle instanceof FileSystemFileHandle)) continue;
        const content = await handle.getFile();
        // The files' own names don't tell which database they hold, so the path at the start of
        // the header is compared. The closing NUL makes it match the whole path: "/a.db" doesn't
        // match a file for "/a.db-wal".
        if (!(await content.slice(0, head).text()).startsWith(`/${name}\0`)) continue;
        // Without keepExistingData the writable would start empty, and truncate would fill the
        // file with zeros instead of keeping its first half.
        const writable = await handle.createWritable({ keepExistingData: true });
        // The header stays whole and half of the rest goes: of 20480 bytes, 4096 + 16384 / 2 =
        // 12288 remain.
        await writable.truncate(head + (content.size - head) / 2);
        // The changes are written to a copy, which replaces the file on close.
        await writable.close();
        return true;
      }
      return false;
    },
    { name: file, head: HEAD_BYTES },
  );
  // Without this check a file that wasn't found would leave the database whole, and the test would
  // pass without any damage.
  expect(isCut).toBe(true);
}

test('of a server’s data that is half lost, a draft is still there once the rest is loaded again', async () => {
  await signIn('ann');
  const composer = page.getByRole('textbox', { name: 'Write to Boats' });
  await page.getByRole('button', { name: 'Boats' }).tap();
  await composer.fill('Dear Bob');
  await page.goBack();
  // The draft has to be listed before the file is cut, or the test could damage a database that
  // doesn't hold it yet.
  await page.getByText('Drafts').first().waitFor();
  await cutInHalf(`${urlSafeBase64Encode(chat.url)}.db`);
  await page.goto(app.origin);
  await page.getByRole('button', { name: 'Load the data again' }).tap();
  await showsHome();
  await page.getByRole('button', { name: 'Boats' }).tap();
  await expect.poll(() => composer.inputValue()).toBe('Dear Bob');
});
