/**
 * A proxy for all requests of the WebKit window. It puts `access_handles.js` in front of workers, and reaches loopback
 * alone.
 */
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { type Duplex, pipeline } from 'node:stream';
import { text } from 'node:stream/consumers';
import { onTestFinished } from 'vitest';
import { hashOf } from '../../scripts/vite/offline_app';
import standIn from './access_handles.js?raw';

/**
 * Matches the built worker scripts by the start of their file name, whatever hash follows.
 */
const WORKERS = /\/(sqlite|write)\.worker-/;
/** With the hashes of all files. */
const SERVICE_WORKER = '/service_worker.js';

/** Starts the proxy and gives its address. It ends with the test. */
export async function startProxy() {
  const proxy = createServer(forward).on('upgrade', forwardSocket).listen(0, '127.0.0.1');
  proxy.keepAliveTimeout = 0; // or it may close a connection just as the browser uses it again
  onTestFinished(() => proxy.close().closeAllConnections());
  await once(proxy, 'listening');
  return `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`;
}

function forward(asked: IncomingMessage, answer: ServerResponse) {
  const { port, path } = targetOf(asked);
  const isWorker = WORKERS.test(path);
  const isAnyWorker = isWorker || path === SERVICE_WORKER;
  // Both kinds of worker code are changed as plain text below, which a compressed body would not
  // allow.
  const headers = { ...asked.headers, ...(isAnyWorker && { 'accept-encoding': 'identity' }) };
  const onward = request({ host: '127.0.0.1', port, path, method: asked.method, headers, agent: false }, (got) => {
    const isAmended = isAnyWorker && got.statusCode === 200;
    if (isAmended) delete got.headers['content-length'];
    answer.writeHead(got.statusCode ?? 502, got.headers).flushHeaders();
    if (isAmended && !isWorker) {
      text(got).then((code) => answer.end(withNewHashes(code)));
      return;
    }
    if (isAmended) answer.write(standIn);
    pipeline(got, answer, () => {});
  });
  asked.pipe(onward.on('error', () => answer.destroy()));
}

const withNewHashes = (code: string) =>
  code.replace(/(\/assets\/(?:sqlite|write)\.worker-[\w-]+\.js)(.:)\w+/g, (_, file: string, colon: string) => {
    const hash = hashOf(standIn + readFileSync(`build/app${file}`, 'utf8'));
    return file + colon + hash;
  });

function forwardSocket(asked: IncomingMessage, socket: Duplex) {
  const { port, path } = targetOf(asked);
  const lines = Object.entries(asked.headers).map(([name, value]) => `${name}: ${value}\r\n`);
  const onward = connect(port, '127.0.0.1');
  onward.write(`GET ${path} HTTP/1.1\r\n${lines.join('')}\r\n`);
  // With the socket at both ends bytes run both ways, and a failure on one side tears down the
  // other.
  pipeline(socket, onward, socket, () => {});
}

function targetOf({ url = '', headers }: IncomingMessage) {
  const { port, pathname, search } = new URL(url, `http://${headers.host}`);
  return { port: Number(port), path: pathname + search };
}
