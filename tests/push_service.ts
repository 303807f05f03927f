import { createECDH, randomBytes } from 'node:crypto';
import { once } from 'node:events';
import http, { type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { decrypt } from 'http_ece';

/** A browser maker's push service with one subscriber, whose keys it has. */
export class PushService {
  readonly received: { bytes: number; headers: IncomingHttpHeaders; text: string }[] = [];
  status = 201;
  /** Gets the text of each message that the service takes. */
  onMessage: (text: string) => unknown = () => {};
  readonly #privateKey = createECDH('prime256v1');
  readonly #keys = { p256dh: this.#privateKey.generateKeys('base64url'), auth: randomBytes(16).toString('base64url') };
  readonly #server = http.createServer(async (request, response) => {
    const body = Buffer.concat(await request.toArray());
    const text = String(
      decrypt(body, { version: 'aes128gcm', privateKey: this.#privateKey, authSecret: this.#keys.auth }),
    );
    this.received.push({ bytes: body.length, headers: request.headers, text });
    response.writeHead(this.status, { location: '/elsewhere' }).end();
    if (this.status === 201) this.onMessage(text);
  });

  static async start() {
    const service = new PushService();
    await once(service.#server.listen(0, '127.0.0.1'), 'listening');
    return service;
  }

  get url() {
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
  }

  get subscription() {
    return { endpoint: `${this.url}/subscriber`, keys: this.#keys };
  }

  close() {
    this.#server.close().closeAllConnections();
  }
}
