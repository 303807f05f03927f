import type http from 'node:http';
import { ChatServer } from '@server/chat_server';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';
import { StrangeServer } from './strange_server';

const NOBODY = 'http://127.0.0.1:1';
const NO_ANSWER = 'Received invalid response from the server.';

let server: http.Server;
let chat: string;
let strange: StrangeServer;
let app: HostedApp;

beforeAll(async () => {
  server = new ChatServer('secret').createServer();
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const address = server.address();
  chat = `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}`;
  strange = await StrangeServer.start('token');
  app = await HostedApp.start([chat, strange.url, NOBODY]);
});
afterAll(async () => {
  await app.close();
  strange.close();
  server.close().closeAllConnections();
});

test('from login to logout; no name of an emoji reaches another route', async () => {
  const result = await app.page.evaluate(async (url) => {
    const { client: session } = await parts.getOrCreateAPIClient(url);
    const client = new parts.Client(session);
    const status = () =>
      client
        .getMe()
        .then(() => 200)
        .catch(({ status_code }) => status_code);
    const before = await status();
    const me = await client.login('bob', 'secret');
    const [team] = await client.getMyTeams();
    const channel = await client.getChannelByName(team?.id ?? '', 'boats');
    const post = await client.createPost({ channel_id: channel.id, message: 'Low tide at nine' });
    await client.addReaction(post.user_id, post.id, '+1');
    const { metadata } = await client.getPost(post.id);
    await client.removeReaction(post.user_id, post.id, '+1');
    await client.removeReaction(post.user_id, post.id, `../../../../../posts/${post.id}`);
    const { posts } = await client.getPosts(channel.id);
    const { token } = (await parts.credentials.get(url)) ?? {};
    const goodbye = await client.logout();
    return { before, me, token, reactions: metadata?.reactions, post: posts[post.id], goodbye, after: await status() };
  }, chat);
  expect(result).toMatchObject({
    before: 401,
    me: { username: 'bob' },
    token: expect.stringMatching(/^\w+$/),
    reactions: [{ emoji_name: '+1' }],
    post: { message: 'Low tide at nine', delete_at: 0, metadata: { reactions: [] } },
    goodbye: { status: 'OK' },
    after: 401,
  });
});

test('a file arrives whole, and a cancelled one fails', async () => {
  const result = await app.page.evaluate(async (url) => {
    const { client: session } = await parts.getOrCreateAPIClient(url);
    const client = new parts.Client(session);
    await client.login('bob', 'secret');
    const [channel] = await client.getAllChannelsFromAllTeams();
    const film = new File([new Uint8Array(5e7)], 'crane.mov');
    const files = [film, new File(['x'], 'crane.psd')]; // the browser knows neither type
    const [localPath, design] = await Promise.all(files.map((file) => parts.files.copyIn(file, 'file:///cache/a')));
    const fractions: number[] = [];
    const upload = (cancelAt: number, file = { localPath, mime_type: 'video/quicktime' }) =>
      new Promise((resolve) => {
        const onProgress = (fraction: number) => {
          fractions.push(fraction);
          if (fraction >= cancelAt) cancel();
        };
        const cancel = client.uploadAttachment(file, channel?.id ?? '', {
          onProgress,
          onComplete: resolve,
          onError: (error) => resolve(String(error)),
        });
      });
    return {
      whole: await upload(2),
      moved: fractions.length > 1,
      cancelled: await upload(0),
      design: await upload(2, { localPath: design, mime_type: 'image/vnd.adobe.photoshop' }),
    };
  }, chat);
  expect(result).toMatchObject({
    whole: { code: 201, data: { file_infos: [{ name: 'crane.mov', size: 5e7, mime_type: 'video/quicktime' }] } },
    moved: true,
    cancelled: 'ConnectionError: cancelled',
    design: { data: { file_infos: [{ mime_type: 'application/octet-stream' }] } },
  });
});

test.each([
  ['nobody there', NOBODY, '/', NO_ANSWER, 'refused'],
  ['no answer in time', '', '/slow', NO_ANSWER, 'timeout'],
  ['half an answer', '', '/cut', NO_ANSWER, 'connection'],
  ['a page instead of JSON', '', '/api/v4/files/page.html', NO_ANSWER, undefined],
  ['a refusal behind a redirect', '', '/redirect?to=/missing', 'gone', undefined],
])('%s ends in an error that says so', async (_trouble, url, path, message, kind) => {
  const error = await app.page.evaluate(
    async ([url = '', path = '']) => {
      const { client: session } = await parts.getOrCreateAPIClient(url);
      const timeoutInterval = path === '/slow' ? 300 : 30_000;
      const options = { method: 'get', headers: { Authorization: 'Bearer token' }, timeoutInterval };
      const answer = new parts.Client(session).doFetch(path, options);
      return answer.then(
        () => undefined,
        ({ message, url, details }) => ({ message, url, kind: details?.kind }),
      );
    },
    [url || strange.url, path],
  );
  expect(error).toEqual({ message, url: path, kind });
});
