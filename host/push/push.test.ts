import dns from 'node:dns';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import http, { type IncomingMessage, type ServerResponse } from 'node:http';
import https from 'node:https';
import net, { type AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { Worker } from 'node:worker_threads';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PushService } from '../../tests/push_service';
import { Host } from '../host';
import { deviceOfSecret } from './device_id';
import type { PushOptions } from './push';

/** Their sessions have their names. */
const USERS: unknown[] = ['Ann', 'Bob'];
const DAY_MS = 86_400_000;
const SECRET = 'secret';
const idOf = (secret: string, server = 'a') => deviceOfSecret(secret) + server.repeat(32);

let host: http.Server | undefined;
let port: number;
/** The chat server, and whose session it was asked about. */
let chat: http.Server;
const sessions: { token?: string; response: ServerResponse }[] = [];
let service: PushService;
let folder: string;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  folder = mkdtempSync(join(tmpdir(), 'push-'));
  service = await PushService.start();
  sessions.length = 0;
  chat = http.createServer(({ headers, url }, response) => {
    const token = headers.authorization?.replace(/Bearer ?/, '');
    sessions.push({ token, response });
    const isOpen = url !== '/chat/api/v4/users/me';
    if (token !== 'hangs') response.writeHead(isOpen || USERS.includes(token) ? 200 : 401).end(`{"id":"${token}"}`);
  });
  await once(chat.listen(0, '127.0.0.1'), 'listening');
  await startHost();
});
afterEach(() => {
  host?.close().closeAllConnections();
  chat.close().closeAllConnections();
  service.close();
  rmSync(folder, { recursive: true });
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('what a server is given lets it write to the device, but not listen', async () => {
  const device = await listen(SECRET);
  const spies = await Promise.all([idOf(SECRET), deviceOfSecret(SECRET)].map(listen));
  expect(await push({ message: 'Hello' })).toBe(200);
  expect(await push({ device_id: SECRET })).toBe(404);
  await expect
    .poll(() => device.lines)
    .toEqual([{ payload: { type: 'message', device_id: idOf(SECRET), message: 'Hello' } }]);
  expect(spies.flatMap(({ lines }) => lines)).toEqual([]);
});

test('a stream that isn’t read is ended, and only the newest messages wait', { timeout: 120_000 }, async () => {
  await startHost({ limits: { deviceBytes: 150_000 } });
  await prove(SECRET);
  const unread = await ask('GET', '/push/events');
  const ended = once(unread, 'error');
  for (let count = 1; count <= 500; count++) await push({ count, message: 'x'.repeat(60_000) });
  unread.resume();
  await ended;
  const { lines } = await listen(SECRET);
  await expect.poll(() => lines.map(({ payload }) => payload.count)).toEqual([499, 500]);
});

test('the bytes that wait for all devices are limited, but whoever reads gets all messages', async () => {
  await startHost({ limits: { totalBytes: 50_000 } });
  const message = 'x'.repeat(60_000);
  const reader = await listen(SECRET);
  await prove('flooded');
  for (const _ of [1, 2]) await push({ device_id: idOf('flooded'), message });
  expect(await isKnown('flooded')).toBe(false);
  for (const _ of [1, 2]) await push({ message });
  await expect.poll(() => reader.lines.length).toBe(2);
});

test('a device is known as long as its stream is open, and a while longer', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  const stream = await listen(SECRET);
  const isKnownAfter = (ms: number) => {
    vi.advanceTimersByTime(ms);
    return isKnown(SECRET);
  };
  expect(await isKnownAfter(DAY_MS)).toBe(true);
  stream.close();
  expect(await isKnownAfter(60_000)).toBe(true);
  await expect.poll(() => isKnownAfter(60_000)).toBe(false);
});

test('requests that don’t wait for each other on a connection begin in turn, and not too many may wait', async () => {
  await prove('first');
  const headers = 'Host: app.test\r\nSec-Fetch-Site: same-origin\r\nSec-Fetch-Dest: empty\r\n';
  const get = (path: string, secret: string) => `GET ${path} HTTP/1.1\r\n${headers}Push-Device: ${secret}\r\n\r\n`;
  const socket = net.connect(port).on('error', () => {});
  let read = '';
  socket.on('data', (bytes) => {
    read += bytes;
  });
  socket.write(get('/push/key', 'first').repeat(9) + get('/push/events', 'first'));
  await expect.poll(() => read).toContain('x-ndjson');
  const { length } = sessions;
  socket.write(get(proofPath(), 'second').repeat(101));
  await once(socket, 'close');
  expect(sessions).toHaveLength(length);
});

test('a message that can’t be passed on doesn’t count for ever', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await subscribe();
  await listen(SECRET);
  const body = `{"device_id":"${idOf(SECRET)}","data":${'['.repeat(30_000)}${']'.repeat(30_000)}}`;
  for (let count = 0; count < 100; count++) await ask('POST', '/push', { body });
  expect(await push({})).toBe(200);
});

test('a message that is too long doesn’t hold up the next request on its connection', async () => {
  const agent = new http.Agent({ keepAlive: true, maxSockets: 1 });
  const answers = [500_000, 1].map((length) => ask('POST', '/push', { body: { message: 'x'.repeat(length) }, agent }));
  for (const [index, status] of [413, 404].entries()) expect((await answers[index])?.resume().statusCode).toBe(status);
});

test('a flood from one server for a device holds up no other', async () => {
  await startHost({ claimMs: DAY_MS });
  await subscribe({ senders: [{ id: idOf(SECRET) }, { id: idOf(SECRET, 'b') }] });
  await listen(SECRET);
  for (const server of ['a', 'd']) {
    // the latter is made up
    const flood = Array.from({ length: 101 }, () => push({ device_id: idOf(SECRET, server) }));
    expect((await Promise.all(flood)).filter((status) => status !== 200)).toEqual([429]);
  }
  expect(await push({ device_id: idOf(SECRET, 'b') })).toBe(200);
});

test('the host knows a device once somebody there has proved a session, and stores it with the subscription', async () => {
  const status = async () => [(await ask('GET', '/push/events')).statusCode, await subscribe({}, SECRET, '')];
  for (const [session, path] of [
    ['', '/api/v4/users/me'],
    ['ended', '/api/v4/users/me'],
    ['Ann', '/open?/api/v4/users/me'],
    ['Ann', '/open#/api/v4/users/me'],
  ]) {
    expect(await prove(SECRET, session, path), `${session} ${path}`).toBe(401);
    expect(await status()).toEqual([401, 401]);
  }
  expect(readdirSync(folder)).toEqual([]);
  expect(await push({})).toBe(200); // a server that tests this before the sign-in must not give the device up

  expect(await prove(SECRET)).toBe(204);
  expect(await status()).toEqual([200, 204]);
  await startHost();
  expect(await status()).toEqual([200, 204]);
});

test('the body of one’s proof doesn’t cost others their next request to the server', async () => {
  await ask('POST', proofPath(), { body: 'x'.repeat(500), session: 'Ann' });
  expect(await prove(SECRET)).toBe(204);
});

test('a question about a session ends with the app’s request, or when the server hangs', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const asked = () => expect.poll(() => sessions.at(-1)?.token).toBe('hangs');
  const left = http.get({ port, path: proofPath(), headers: headersOf(SECRET, 'hangs') }).on('error', () => {});
  await asked();
  left.destroy();
  await expect.poll(() => sessions.at(-1)?.response.destroyed).toBe(true);
  sessions.length = 0;
  const answer = prove(SECRET, 'hangs');
  await asked();
  vi.advanceTimersByTime(10_000);
  expect(await answer).toBe(401);
});

test('a subscription without a proof, of a former version, can be changed, but lasts longer only with one', async () => {
  const legacy = { ...service.subscription, senders: [{ id: idOf(SECRET) }], renewedAt: Date.now() };
  writeFileSync(join(folder, `${deviceOfSecret(SECRET)}.json`), JSON.stringify(legacy));
  await startHost();
  expect((await ask('GET', '/push/events')).statusCode).toBe(200);
  pass(DAY_MS);
  await ask('DELETE', '/push/subscription');
  expect(readStored(SECRET)).toEqual({ ...legacy, senders: [] });
  const senders = [{ id: idOf(SECRET, 'b') }]; // of the next sign-in
  expect(await subscribe({ senders }, SECRET, '')).toBe(401);
  expect(readStored(SECRET)).toEqual({ ...legacy, senders });
  expect(await subscribe({ senders })).toBe(204);
  expect(readStored(SECRET)).toMatchObject({ senders, renewedAt: Date.now() });
});

test('of a user with too many devices, the one renewed longest ago makes room', async () => {
  await subscribe({}, 'of Bob', 'Bob');
  await subscribe();
  const stored = readStored(SECRET);
  for (let age = 1; age < 500; age++) {
    const copy = { ...stored, renewedAt: stored.renewedAt - age };
    writeFileSync(join(folder, `${deviceOfSecret(`${age} ms old`)}.json`), JSON.stringify(copy));
  }
  await startHost();
  const kept = () => ['of Bob', '499 ms old', '498 ms old', SECRET].filter(isSubscribed);
  await subscribe();
  expect(kept()).toHaveLength(4);
  await subscribe({}, 'new');
  expect(kept()).toEqual(['of Bob', '498 ms old', SECRET]);
});

test('a claimed message stays with the page; an unclaimed one goes by Web Push and can’t be claimed any more', async () => {
  await subscribe();
  const { lines } = await listen(SECRET);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await Promise.all([push({ message: 'Claimed' }), push({ message: 'Unclaimed' }), push({ type: 'clear' })]);
  while (lines.length < 3) await new Promise(setImmediate);
  const claim = async (text?: string) => {
    const { offer } = lines.find(({ payload }) => payload.message === text) ?? {};
    return (await ask('DELETE', `/push/offers/${offer}`)).statusCode;
  };
  expect(await claim('Claimed')).toBe(204);
  expect(service.received).toEqual([]);
  vi.advanceTimersByTime(3000);
  vi.useRealTimers();
  await expect.poll(sent).toMatchObject([{ message: 'Unclaimed' }]);
  expect([await claim('Unclaimed'), await claim(undefined)]).toEqual([410, 410]);
});

test('a closed app gets only what shows, from servers that it is signed in to, after a restart too', async () => {
  await subscribe();
  const key = await readKey();
  await startHost();
  expect(await readKey()).toEqual(key);
  expect(readdirSync(folder).map((file) => statSync(join(folder, file)).mode & 0o777)).toEqual([0o600, 0o600]);
  for (const unfit of [{ type: 'clear' }, { verified: 'false' }, { device_id: idOf(SECRET, 'b') }]) await push(unfit);
  await push({ type: 'session', server_url: 'https://other.example.com', data: {} });
  await expect.poll(sent).toEqual([{ type: 'session', device_id: idOf(SECRET), message: '' }]);

  const { lines } = await listen(SECRET);
  await push({ type: 'test' });
  await expect.poll(() => lines.map(({ payload }) => payload.type)).toEqual(['test']);
});

test.each(['x', '😀', '\u0001', '"'])('a long message of %j is cut to what a push service takes', async (letter) => {
  await subscribe();
  await push({ message: letter.repeat(5000), channel_name: letter.repeat(5000) });
  await expect.poll(() => service.received[0]?.bytes).toBeGreaterThan(4080);
  expect(service.received[0]?.bytes).toBeLessThanOrEqual(4096);
  expect(sent()[0].message.replaceAll(letter, '')).toBe('…');
});

test('only a push service may be named, with keys that work', async () => {
  for (const endpoint of [
    ...['http://127.0.0.1:1/', 'https://169.254.169.254/', 'https://example.com/', 'no address'],
    ...['http://fcm.googleapis.com/', 'https://fcm.googleapis.com:8443/', 'https://evilpush.apple.com/'],
    ...['https://fcm.googleapis.com.example.com/', 'https://fcm.googleapis.com@example.com/'],
    `https://${'a'.repeat(300)}.push.apple.com/`, // takes long to read
  ]) {
    expect.soft(await subscribe({ endpoint }), endpoint).toBe(400);
  }
  expect(await subscribe({ keys: { auth: 'a', p256dh: 'b' } })).toBe(400);
  expect(await subscribe({ senders: null })).toBe(400);
  expect(await subscribe({ endpoint: 'https://web.push.apple.com/one' })).toBe(204);
});

test('a push service is looked up where no relayed request waits, by the name server that the machine has now', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const { prototype } = dns.promises.Resolver; // `dns.promises` keeps the name server of the host's start
  const asked = vi.spyOn(prototype, 'resolve4').mockRejectedValue(new Error('none'));
  vi.spyOn(prototype, 'resolve6').mockRejectedValue(new Error('none'));
  await subscribe({ endpoint: 'https://made-up.push.apple.com/' });
  await push({});
  await expect.poll(() => log.mock.calls).toEqual([[expect.stringContaining('no push service made-up')]]);
  expect(asked).toHaveBeenCalledOnce();
});

test('a message arrives although connecting takes a second, and the machine has no IPv6', async () => {
  const { prototype } = dns.promises.Resolver;
  vi.spyOn(prototype, 'resolve4').mockResolvedValue(['127.0.0.1']);
  vi.spyOn(prototype, 'resolve6').mockResolvedValue(['2001:db8::1']);
  await subscribe({ endpoint: 'https://web.push.apple.com/one' });
  const slow = new Worker(SLOW_DOOR, { eval: true, workerData: new URL(service.url).port });
  const [door] = await once(slow, 'message');
  const waiting = [1, 2].map(() => net.connect(door, '127.0.0.1').on('error', () => {}));
  vi.spyOn(https, 'request').mockImplementation((_, options) =>
    http.request(`http://push.test:${door}`, { ...options }),
  );
  await push({ message: 'Hello' });
  await expect.poll(sent, { timeout: 5000 }).toMatchObject([{ message: 'Hello' }]);
  for (const socket of waiting) socket.destroy();
  await slow.terminate();
});

test('a redirect is a failure, not a way, and keeps the subscription', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  await subscribe();
  service.status = 307;
  await push({});
  await expect.poll(() => log.mock.calls).toEqual([[expect.stringContaining('answered 307')]]);
  expect([service.received.length, isSubscribed()]).toEqual([1, true]);
});

test.each<[string, () => unknown]>([
  ['404', () => push({}, 404)],
  ['410', () => push({}, 410)],
  ['the last logout', () => ask('DELETE', '/push/subscription')],
  ['90 days without a renewal', () => pass(DAY_MS)],
])('%s ends a subscription', async (_, happen) => {
  await subscribe();
  pass(89 * DAY_MS);
  expect(isSubscribed()).toBe(true);
  await happen();
  await expect.poll(isSubscribed).toBe(false);
});

test('of the reminders that are due, a sweep sends one for each device', async () => {
  const due = ['a', 'b'].map((server) => ({ id: idOf(SECRET, server), remindAt: 1 }));
  await subscribe({ senders: due });
  for (const count of [1, 2]) {
    pass(0);
    await expect.poll(() => sent().map(({ device_id }) => device_id)).toEqual(due.slice(0, count).map(({ id }) => id));
  }
});

test('a reminder outlives a restart, and is sent once when it is due', async () => {
  await subscribe({ senders: [{ id: idOf(SECRET), remindAt: Date.now() + DAY_MS }, { id: idOf(SECRET, 'b') }] });
  pass(DAY_MS / 2);
  await push({ message: 'Before' });
  await expect.poll(sent).toMatchObject([{ message: 'Before' }]);
  for (const _restart of [1, 2]) {
    await startHost();
    pass(DAY_MS);
    await expect.poll(() => sent().at(-1)).toMatchObject({ type: 'session', device_id: idOf(SECRET) });
  }
  await push({ message: 'After' });
  await expect.poll(() => sent().map(({ message }) => message)).toEqual(['Before', '', 'After']);
});

/** Leads to the port that it is given, but lets nobody in at first. Only two can wait there. */
const SLOW_DOOR = `
  const { parentPort, workerData } = require('node:worker_threads');
  const { connect, createServer } = require('node:net');
  const server = createServer((socket) => socket.pipe(connect(workerData, '127.0.0.1')).pipe(socket));
  server.listen({ port: 0, host: '127.0.0.1', backlog: 1 }, () => {
    parentPort.postMessage(server.address().port);
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 700);
  });`;

/** Starts a host in place of the one that runs. */
async function startHost(options: PushOptions = {}) {
  if (host?.listening) await new Promise((resolve) => host?.close(resolve).closeAllConnections());
  const web = { folder, contact: 'mailto:nobody@example.com', services: [service.url] };
  const rules = { origins: ['http://app.test'], servers: [`http://${chatHost()}`], anyPublic: false };
  host = new Host({ ...rules, push: { web, ...options } }).createServer();
  await once(host.listen(0, '127.0.0.1'), 'listening');
  ({ port } = host.address() as AddressInfo);
}

const headersOf = (secret: string, session = '') => ({
  ...{ host: 'app.test', 'sec-fetch-site': 'same-origin', 'sec-fetch-dest': 'empty' },
  ...{ 'content-type': 'application/json', 'push-device': secret, authorization: `Bearer ${session}` },
});

async function ask(
  method: string,
  path: string,
  {
    body,
    secret = SECRET,
    session,
    agent = false,
  }: { body?: object | string; secret?: string; session?: string; agent?: http.Agent | false } = {},
): Promise<IncomingMessage> {
  const text = typeof body === 'string' ? body : JSON.stringify(body);
  const request = http.request({ port, method, path, headers: headersOf(secret, session), agent }).end(text);
  const [answer] = await once(
    request.on('error', () => {}),
    'response',
  );
  return answer.on('error', () => {});
}

const chatHost = () => `127.0.0.1:${(chat.address() as AddressInfo).port}`;
const proofPath = (path = '/api/v4/users/me') => `/push/proof/http/${chatHost()}/chat${path}`;

const prove = async (secret: string, session = 'Ann', path?: string) =>
  (await ask('GET', proofPath(path), { secret, session })).resume().statusCode;

async function listen(secret: string) {
  await prove(secret);
  const stream = await ask('GET', '/push/events', { secret });
  const lines: { offer?: string; payload: Record<string, unknown> }[] = [];
  createInterface(stream)
    .on('line', (line) => line && lines.push(JSON.parse(line)))
    .on('error', () => {});
  return { lines, close: () => stream.destroy() };
}

async function push(fields: object, serviceStatus = service.status) {
  service.status = serviceStatus;
  const payload = { type: 'message', device_id: `android_rn-v2:${idOf(SECRET)}`, ...fields };
  return (await ask('POST', '/push', { body: payload })).resume().statusCode;
}

/** Proves a session first, unless that is empty. */
async function subscribe(fields = {}, secret = SECRET, session = 'Ann') {
  if (session) await prove(secret, session);
  const body = { ...service.subscription, senders: [{ id: idOf(secret) }], ...fields };
  return (await ask('PUT', '/push/subscription', { body, secret })).resume().statusCode;
}

/** Whether the host would take a subscription of the device, if this weren't an impossible one. */
const isKnown = async (secret: string) => (await subscribe({ senders: null }, secret, '')) === 400;

/** Sets the clock forward, and lets the host look at it. */
function pass(ms: number) {
  vi.setSystemTime(Date.now() + ms);
  vi.advanceTimersByTime(30_000);
}

const readKey = async () => Buffer.concat(await (await ask('GET', '/push/key')).toArray());
const sent = () => service.received.map(({ text }) => JSON.parse(text));
const readStored = (secret: string) => JSON.parse(readFileSync(join(folder, `${deviceOfSecret(secret)}.json`), 'utf8'));
const isSubscribed = (secret = SECRET) => readdirSync(folder).includes(`${deviceOfSecret(secret)}.json`);
