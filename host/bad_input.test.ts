// An error that nobody catches would end the host's process. Here it fails this run.
import { once } from 'node:events';
import http, { type IncomingHttpHeaders, type OutgoingHttpHeaders } from 'node:http';
import http2 from 'node:http2';
import net, { type AddressInfo } from 'node:net';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { Host } from './host';

const FROM_APP = { 'sec-fetch-site': 'same-origin', 'sec-fetch-dest': 'empty', 'push-device': 'secret' };
const UPGRADE = 'Connection: Upgrade\r\nUpgrade: websocket\r\n';
const FILE = 'HTTP/1.1 200 OK\r\nContent-Length: 2\r\n';

/** What the chat server says to any request, byte for byte. */
let reply = '';
const chat = net.createServer((socket) => socket.on('error', () => {}).once('data', () => socket.end(reply)));
const plain = http.createServer({ maxHeaderSize: 500_000 });
const multiplexed = http2.createServer();
let path: string;

const portOf = (server: net.Server) => (server.address() as AddressInfo).port;

beforeAll(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await Promise.all([chat, plain, multiplexed].map((server) => once(server.listen(0, '127.0.0.1'), 'listening')));
  const host = new Host({ origins: ['http://app'], servers: [`http://127.0.0.1:${portOf(chat)}`], anyPublic: false });
  plain.on('upgrade', host.upgrade);
  for (const server of [plain, multiplexed] as net.Server[]) server.on('request', host.request);
  path = `/relay/http/127.0.0.1:${portOf(chat)}/file`;
});
afterAll(() => {
  for (const server of [chat, plain, multiplexed]) server.close();
});

describe.each([
  ['HTTP/1.1', askPlain],
  ['HTTP/2', askMultiplexed],
])('over %s', (_, ask) => {
  test.each([
    ['the status 099', 'HTTP/1.1 099 Low\r\n\r\n', '502'],
    ['the status 000', 'HTTP/1.1 000 None\r\n\r\n', '502'],
    ['the status 600', 'HTTP/1.1 600 High\r\n\r\n', '502'],
    ['the status 101', 'HTTP/1.1 101 Switching\r\n\r\n', '502'],
    ['a switch of protocols', `HTTP/1.1 101 Switching\r\n${UPGRADE}\r\n`, '502'],
    ['no HTTP', 'hello\r\n\r\n', '502'],
    ['nothing', '', '502'],
    ['a redirect to no address', 'HTTP/1.1 302 Found\r\nLocation: http://[\r\n\r\n', '302'],
    ['no content, with some', 'HTTP/1.1 204 Empty\r\nContent-Length: 2\r\n\r\nhi', '204'],
    ['a cookie in UTF-8', `${FILE}Set-Cookie: a=€\r\n\r\nhi`, '200 hi'],
    ['a file name in UTF-8', `${FILE}Content-Disposition: inline; filename="€.png"\r\n\r\nhi`, '200 hi'],
  ])('a server that answers with %s', async (_, bytes, expected) => {
    reply = bytes;
    const { status, body } = await ask();
    expect(status === 200 ? `200 ${body}` : String(status)).toBe(expected);
    expect((await ask(`${path.replace('relay', 'push/proof')}/api/v4/users/me`)).status).toBe(401);
  });

  test('only what the app reads of an answer comes back', async () => {
    reply = `${FILE}X-Version-Id: 9\r\nX-Accel-Redirect: /inner\r\nContent-Disposition: inline; filename="€"\r\n\r\nhi`;
    const { headers } = await ask();
    expect(headers).toMatchObject({ 'x-version-id': '9', 'content-disposition': 'inline; filename="%e2%82%ac"' });
    expect(headers).not.toHaveProperty('x-accel-redirect');
  });
});

test('over HTTP/2 a HEAD is answered, by which the app finds a server', async () => {
  reply = `${FILE}\r\n`;
  expect((await askMultiplexed(path, { ':method': 'HEAD' })).status).toBe(200);
});

test('few bytes of HTTP/2 that stand for long headers get no further', async () => {
  const { status } = await askMultiplexed(path, { 'x-forwarded-for': Array(10).fill('a'.repeat(2000)) });
  expect(status).toBe(431);
});

test.each([
  ['a websocket from a foreign page', `GET PATH HTTP/1.1\r\nHost: app\r\nOrigin: http://foreign\r\n${UPGRADE}\r\n`],
  ['a websocket to a foreign name', `GET PATH HTTP/1.1\r\nHost: foreign\r\n${UPGRADE}\r\n`],
  ['a websocket to nowhere', `GET /nowhere HTTP/1.1\r\nHost: app\r\n${UPGRADE}\r\n`],
  [
    'a websocket with unreadable headers',
    `GET PATH HTTP/1.1\r\nHost: app\r\nOrigin: http://app\r\nSec-WebSocket-Protocol: relay.%\r\n${UPGRADE}\r\n`,
  ],
  [
    'a websocket with more blanks than text', // an expression that tries them all would take minutes
    `GET PATH HTTP/1.1\r\nHost: app\r\nOrigin: http://app\r\nSec-WebSocket-Protocol: a${' '.repeat(400_000)}b\r\n${UPGRADE}\r\n`,
  ],
  ['half a push', 'POST /push HTTP/1.1\r\nHost: app\r\nContent-Type: application/json\r\nContent-Length: 9\r\n\r\n{'],
  ['a tunnel', 'CONNECT app:80 HTTP/1.1\r\nHost: app\r\n\r\n'],
  ['no address', 'GET http://[ HTTP/1.1\r\nHost: app\r\n\r\n'],
  ['no HTTP', '\0\0\0\r\n\r\n'],
])('the host goes on after %s and a reset', async (_, bytes) => {
  const socket = net.connect({ port: portOf(plain), allowHalfOpen: true }).on('error', () => {});
  socket.write(bytes.replace('PATH', path));
  await Promise.race([once(socket, 'data'), new Promise((resolve) => setTimeout(resolve, 100))]).catch(() => {});
  socket.resetAndDestroy();

  reply = `${FILE}\r\nhi`;
  expect((await askPlain()).body).toBe('hi');
});

interface Answer {
  status?: number;
  headers: IncomingHttpHeaders;
  body: string;
}

async function askPlain(address = path): Promise<Answer> {
  const request = http.get({ port: portOf(plain), path: address, headers: { host: 'app', ...FROM_APP }, agent: false });
  const [answer] = await once(request, 'response');
  return { status: answer.statusCode, headers: answer.headers, body: (await answer.toArray()).join('') };
}

async function askMultiplexed(address = path, further: OutgoingHttpHeaders = {}): Promise<Answer> {
  const session = http2.connect(`http://127.0.0.1:${portOf(multiplexed)}`);
  const stream = session.request({ ':path': address, ':authority': 'app', ...FROM_APP, ...further });
  const [headers] = await once(stream, 'response');
  const body = (await stream.toArray()).join('');
  session.close();
  return { status: headers[':status'], headers, body };
}
