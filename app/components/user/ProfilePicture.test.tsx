/*
 * Renders `ProfilePicture` and `UserItem` in a browser against a test server and checks which
 * image address or icon character comes out. Further tests follow a picture through a failed load
 * and a reconnection, and through a change of the stored user. The status tests count the calls of
 * one mock, which is put into the new server's client before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { getUserById } from '@/database/queries/user';
import { apiUser } from '@/database/testing/test_records';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { glyphCharacter } from '@/utils/theme/icon_font';
import { ProfilePicture } from './ProfilePicture';
import { UserItem } from './UserItem';

let server: Awaited<ReturnType<typeof openTestServer>>;
const getStatusesByIds = vi.fn();

beforeEach(async () => {
  server = await openTestServer();
  server.client.getStatusesByIds = getStatusesByIds;
  // The answer holds no statuses, so the users stay without one and only the calls matter.
  // `mockReset` below drops this answer together with the calls, which is why it is set before
  // each test.
  getStatusesByIds.mockResolvedValue([]);
});
afterEach(async () => {
  await server.close();
  getStatusesByIds.mockReset();
});

const PICTURES = '/relay/https/harbour.example/api/v4/users';

// An update time ends up as `?_=` behind the address, a bot's from its own field; without one
// there is no query. A source wins over the author's picture.
test.each([
  ['a user', { author: apiUser('ann') }, `${PICTURES}/ann/image`],
  ['a new picture', { author: apiUser('ann', { last_picture_update: 7 }) }, `${PICTURES}/ann/image?_=7`],
  ['a bot', { author: apiUser('bot', { is_bot: true, bot_last_icon_update: 8 }) }, `${PICTURES}/bot/image?_=8`],
  ['a file', { author: apiUser('ann'), source: { uri: 'file:///cache/me.png' } }, '/files/cache/me.png'],
  ['no author', {}, glyphCharacter('account-outline')],
  ['a glyph', { author: apiUser('ann', { status: '' }), source: 'check' as const }, glyphCharacter('check')],
])('the picture of %s', async (_, props, expected) => {
  const { container } = await render(server.frame(<ProfilePicture showStatus={false} {...props} />));
  // An icon is a character of a font, so where there is no `img` the text is compared instead.
  expect(container.querySelector('img')?.getAttribute('src') ?? container.textContent).toBe(expected);
});

test('an icon takes the place of a picture that failed, until the connection is back', async () => {
  const { container } = await render(server.frame(<ProfilePicture showStatus={false} author={apiUser('ann')} />));
  const picture = () => container.querySelector('img');
  const groundOf = (element?: Element | null) => {
    const { backgroundColor, height, width } = getComputedStyle(element ?? document.body);
    return { backgroundColor, height, width };
  };
  // Measured before the error, because the failure removes the photo from the page.
  const ground = groundOf(picture());
  const fail = new Event('error');
  Object.defineProperty(fail, 'target', { value: undefined }); // hides the event from the listener in `test_server.tsx`
  picture()?.dispatchEvent(fail);
  await expect.poll(picture).toBeNull();
  const icon = page.getByText(glyphCharacter('account-outline')).element();
  expect(groundOf(icon.parentElement)).toEqual(ground); // it may lie on a dark sidebar or call
  const connection = WebsocketManagerSingleton.getConnectedSubject(SERVER);
  // Goes through a lost connection first, so that every attempt of the poll is a real change to
  // "connected".
  const reconnect = () => {
    connection.next('not_connected');
    connection.next('connected');
    return picture();
  };
  await expect.poll(reconnect).not.toBeNull(); // the first event may come before the component has subscribed
});

test('statuses that nobody knows are asked for together, those of bots never', async () => {
  // Only Ann and Bob qualify: the bot is left out, and Cat's known status is drawn as a badge
  // without a request.
  const people = [apiUser('ann'), apiUser('bob'), apiUser('bot', { is_bot: true }), apiUser('cat', { status: 'dnd' })];
  const screen = await render(server.frame(people.map((author) => <ProfilePicture key={author.id} author={author} />)));
  await expect.element(screen.getByRole('img', { name: 'Do Not Disturb' })).toBeVisible();
  // One call with one argument, the list of both ids.
  await expect.poll(() => getStatusesByIds.mock.calls).toEqual([[['ann', 'bob']]]);
});

test('the status of somebody who is stored only after their picture shows is asked for then', async () => {
  const screen = await render(server.frame(<ProfilePicture />));
  // The component stays mounted, and its effect runs again because the id goes from undefined to
  // "ann".
  await screen.rerender(server.frame(<ProfilePicture author={apiUser('ann')} />));
  await expect.poll(() => getStatusesByIds.mock.calls).toEqual([[['ann']]]);
});

test('a new picture shows in a row that is open', async () => {
  const store = (last_picture_update: number) =>
    server.operator.handleUsers({
      users: [apiUser('ann', { last_picture_update, update_at: last_picture_update })],
      prepareRecordsOnly: false,
    });
  await store(1);
  // The row is given the record once. The second `store` must reach it through that record, since
  // the test doesn't render the row again.
  const user = await getUserById(server.database, 'ann');
  const { container } = await render(server.frame(<UserItem user={user} />));
  const address = () => container.querySelector('img')?.getAttribute('src');
  await expect.poll(address).toBe(`${PICTURES}/ann/image?_=1`);
  await store(2);
  await expect.poll(address).toBe(`${PICTURES}/ann/image?_=2`);
});
