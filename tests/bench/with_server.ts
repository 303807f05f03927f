import type { AddressInfo } from 'node:net';
import { ChatServer } from '@server/chat_server';
import type { Page } from 'playwright';
import { HostedApp } from '../hosted_app';

/** Does work in a page, with a chat server: the small one, or that with 20 teams and 5,000 channels. */
export async function withServer<T>(
  { big }: { big: boolean },
  work: (page: Page, url: string, app: HostedApp) => Promise<T>,
): Promise<T> {
  const server = new ChatServer('secret', { big, control: true }).createServer();
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const app = await HostedApp.start([url]);
  try {
    return await work(app.page, url, app);
  } finally {
    await app.close();
    server.close().closeAllConnections();
  }
}
