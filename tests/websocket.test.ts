import net, { type AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';
import { StrangeServer } from './strange_server';

const NOBODY = 'http://127.0.0.1:1';

/** A server that takes connections and never says a word. */
const silent = net.createServer();
let silentUrl: string;
let chat: StrangeServer;
let app: HostedApp;

beforeAll(async () => {
  await new Promise<void>((resolve) => silent.listen(0, '127.0.0.1', resolve));
  silentUrl = `http://127.0.0.1:${(silent.address() as AddressInfo).port}`;
  chat = await StrangeServer.start('token');
  app = await HostedApp.start([chat.url, chat.url.replace('http', 'https'), silentUrl, NOBODY]);
});
afterAll(async () => {
  await app.close();
  chat.close();
  silent.close();
});

test('a socket carries headers and messages; what makes no sense is dropped', async () => {
  const [headers, echo] = await app.page.evaluate(async (url) => {
    const headers = { origin: url, Authorization: 'Bearer tökén' };
    const { client } = await parts.getOrCreateWebSocketClient(`${url}/api/v4/websocket`, { headers });
    const messages: unknown[] = [];
    addEventListener('error', ({ message }) => messages.push(message), { once: true });
    return new Promise<unknown[]>((resolve) => {
      client.onMessage(({ message }) => {
        if (messages.push(message) > 1) return resolve(messages);
        client.send('no JSON');
        client.send('{"action":"Grüße"}');
      });
      client.open();
    });
  }, chat.url);
  expect(headers).toMatchObject({ authorization: 'Bearer tökén', origin: chat.url });
  expect(echo).toEqual({ action: 'Grüße' });
});

test.each([
  ['refused', () => NOBODY, '', ['error', 1006]],
  ['without encryption', () => chat.url.replace('http', 'https'), '', ['error', 1015]],
  ['slow', () => silentUrl, '', ['error', 1006]],
  ['cut', () => chat.url, '"cut"', ['open', 'error', 1006]],
  ['closed by the app', () => chat.url, 'close', ['open', 1000]],
  ['closed by the app, which the server never hears', () => chat.url, '"deaf"', ['open', 'error', 1006]],
])('a socket that is %s tells its end once', async (_, server, said, expected) => {
  const events = await app.page.evaluate(
    async ([url, said = '']) => {
      const { client } = await parts.getOrCreateWebSocketClient(`${url}/api/v4/websocket`, { timeoutInterval: 1000 });
      const events: unknown[] = [];
      client.onError(() => events.push('error'));
      client.onOpen(() => {
        events.push('open');
        if (said !== 'close') client.send(said);
        if (said !== '"cut"') setTimeout(() => client.close(), 100);
      });
      await new Promise<void>((resolve) => {
        client.onClose(({ message }) => {
          events.push(message.code);
          setTimeout(resolve, 200);
        });
        client.open();
      });
      client.invalidate();
      return events;
    },
    [server(), said],
  );
  expect(events).toEqual(expected);
});
