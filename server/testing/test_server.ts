/*
 * Starts a chat server for a test file and ties its life to the test runner's hooks. The
 * constructor registers those hooks, so create it while the file's tests are being collected, not
 * inside a test.
 */
import type { ChatSettings } from '@server/chat';
import { ChatServer } from '@server/chat_server';
import { afterAll, beforeAll, beforeEach } from 'vitest';
import { PlainClient } from './plain_client';

/** For tests: a server that is back to its seed before each of them. */
export class TestServer {
  /**
   * Filled in once the server listens, so it is of no use before the tests run.
   */
  url = '';

  constructor(settings: Omit<ChatSettings, 'password'> = {}) {
    const server = new ChatServer('secret', { control: true, ...settings }).createServer();
    beforeAll(async () => {
      // Port 0 lets the system pick a free port, which is read back below.
      await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
      const address = server.address();
      this.url = `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}`;
    });
    beforeEach(() => this.control('reset'));
    afterAll(() => server.close().closeAllConnections());
  }

  signIn = (name: string, password?: string) => PlainClient.signIn(this.url, name, password);

  control = (action: string, body: unknown = {}) =>
    fetch(`${this.url}/_control/${action}`, { method: 'POST', body: JSON.stringify(body) });
}
