/*
 * Collects a request's body into one buffer and writes answers, whose body `prepare` turns into a
 * buffer first, so that `content-length` counts bytes and not characters.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { ApiClientConfig } from '@/types/config';
import type { Answer } from './answer';

export async function readAll(request: IncomingMessage) {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk);
  return Buffer.concat(chunks);
}

export function send(response: ServerResponse, answer: Answer, config: ApiClientConfig) {
  const { headers, content } = prepare(answer, config);
  response.writeHead(answer.status, headers).end(content);
}

/** Announces the whole answer, sends half of it and ends the connection. */
export function sendHalf(response: ServerResponse, answer: Answer, config: ApiClientConfig) {
  const { headers, content } = prepare(answer, config);
  // Rounded up: of 5 bytes 3 are sent, while the header still announces 5.
  const half = content.subarray(0, Math.ceil(content.length / 2));
  // The connection ends in the callback, once the half has been written; destroying it right away
  // could lose that half.
  response.writeHead(answer.status, headers).write(half, () => response.destroy());
}

/** Clients notice an upgrade of the server by the header "x-version-id". */
function prepare({ body, headers }: Answer, { Version, BuildNumber }: ApiClientConfig) {
  const isRaw = typeof body === 'string' || Buffer.isBuffer(body);
  const content = Buffer.isBuffer(body) ? body : Buffer.from(isRaw ? body : JSON.stringify(body));
  // The answer's own headers come last and win. The `content-type` given by `bytes` needs this, or
  // a picture would go out as plain text.
  return {
    content,
    headers: {
      'content-type': isRaw ? 'text/plain; charset=utf-8' : 'application/json',
      'content-length': content.length,
      'x-version-id': `${Version}.${BuildNumber}.false`,
      ...headers,
    },
  };
}
