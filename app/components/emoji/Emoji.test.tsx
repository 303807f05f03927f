import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { ClientError } from '@/client/rest/client_error';
import { failToLoad, openTestServer, SERVER } from '@/components/testing/test_server';
import { settle } from '@/database/testing/test_database';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { EmojiWrapper } from './EmojiWrapper';

let server: Awaited<ReturnType<typeof openTestServer>>;
const getCustomEmojiByName = vi.fn();

beforeEach(async () => {
  server = await openTestServer();
  server.client.getCustomEmojiByName = getCustomEmojiByName;
  getCustomEmojiByName.mockRejectedValue(new ClientError('', { message: '', url: '', status_code: 404 }));
});
afterEach(async () => {
  await server.close();
  getCustomEmojiByName.mockReset();
});

const show = (emojiName: string, size?: number) =>
  render(
    server.frame(
      <EmojiWrapper emojiName={emojiName} literal={`:${emojiName}:`} size={size} textStyle={{ fontSize: 20 }} />,
    ),
  );

test.each([
  ['smile', '😄'],
  [' thumbsup ', '👍'],
  ['flag-de', '🇩🇪'],
  ['wave_dark_skin_tone', '👋🏿'],
])('the built-in emoji "%s" is %s, as large as the text', async (name, characters) => {
  const { container } = await show(name);
  await expect.poll(() => container.textContent).toBe(characters);
  const [text] = container.querySelectorAll('div');
  expect(text && getComputedStyle(text).fontSize).toBe('20px');
});

test('an emoji of the server shows as soon as it is stored, and is tried again when the connection is back', async () => {
  await server.setConfig({ EnableCustomEmoji: 'true' });
  let answer = () => {};
  const answered = new Promise((resolve) => {
    answer = () => resolve({ id: 'e1', name: 'pelican', creator_id: 'me' });
  });
  getCustomEmojiByName.mockReturnValue(answered);
  const { container, getByRole } = await show('pelican', 30);
  await expect.poll(() => container.textContent).toBe(':pelican:');
  answer();
  const picture = getByRole('img', { name: 'pelican' });
  await expect.element(picture).toHaveAttribute('src', '/relay/https/harbour.example/api/v4/emoji/e1/image');
  expect(picture.element().getBoundingClientRect()).toMatchObject({ height: 30, width: 30 });

  const failed = picture.element();
  failToLoad();
  const reconnect = () => {
    const state = WebsocketManagerSingleton.getConnectedSubject(SERVER);
    state.next('not_connected');
    state.next('connected');
    return picture.element();
  };
  await expect.poll(reconnect).not.toBe(failed);
});

test('a server is asked once for a name that it has not, and never while it has no emoji of its own', async () => {
  const { container } = await show('nobody');
  await expect.poll(() => container.textContent).toBe(':nobody:');
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(getCustomEmojiByName).not.toHaveBeenCalled();

  await server.setConfig({ EnableCustomEmoji: 'true' });
  await expect.poll(() => getCustomEmojiByName.mock.calls).toEqual([['nobody']]);
  await show('nobody');
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(getCustomEmojiByName).toHaveBeenCalledOnce();
});

test('a server that had no answer is asked again when the emoji is next seen', async () => {
  await server.setConfig({ EnableCustomEmoji: 'true' });
  getCustomEmojiByName.mockRejectedValueOnce(new ClientError('', { message: '', url: '', status_code: 503 }));
  const { unmount } = await show('gangway');
  await expect.poll(() => getCustomEmojiByName.mock.settledResults.length).toBe(1);
  await unmount();
  await show('gangway');
  await expect.poll(() => getCustomEmojiByName.mock.calls).toEqual([['gangway'], ['gangway']]);
});

test.each([
  ['was deleted on the server shows as its name, though this device knew it', 'heron', 'no_such_emoji', ':heron:'],
  ['only a gateway doesn’t find stays', 'osprey', undefined, ''],
])('an emoji that %s', async (_what, name, server_error_id, shown) => {
  const error = new ClientError('', { message: '', url: '', status_code: 404, server_error_id });
  getCustomEmojiByName.mockRejectedValue(error);
  await server.setConfig({ EnableCustomEmoji: 'true' });
  await server.operator.handleCustomEmojis({ emojis: [{ id: name, name }], prepareRecordsOnly: false });
  const { container, getByRole } = await show(name);
  await expect.element(getByRole('img', { name })).toBeInTheDocument();
  failToLoad();
  await expect.poll(() => getCustomEmojiByName.mock.settledResults.length).toBe(1);
  await settle();
  await expect.poll(() => container.textContent).toBe(shown);
});
