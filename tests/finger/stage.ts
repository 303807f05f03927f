/** What every walk needs beside the app: a chat server that can be disturbed, and an eye on what the page does. */
import type { AddressInfo } from 'node:net';
import { ChatServer } from '@server/chat_server';
import { seedFile } from '@server/seed/files';
import type { HostedApp } from '../hosted_app';

export const PHONE = { width: 390, height: 844 };
export const TABLET = { width: 1100, height: 800 };

export async function startServer() {
  const server = new ChatServer('secret', { control: true }).createServer();
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return { url, close: () => server.close().closeAllConnections() };
}

export const control = (url: string, action: string, body: object = {}) =>
  fetch(`${url}/_control/${action}`, { method: 'POST', body: JSON.stringify(body) });

/** Gives the list to which the page's errors are added. What the page opens beside itself is answered or closed. */
export function watch({ context, page }: HostedApp) {
  const findings: string[] = [];
  const picture = { name: 'boats.png', mimeType: 'image/png', buffer: seedFile('boats.png').content };
  page.on('pageerror', ({ message, stack }) => findings.push(`Page error: ${stack || message}`));
  page.on('crash', () => findings.push('The page has crashed'));
  page.on('console', (line) => /Content Security Policy/.test(line.text()) && findings.push(line.text()));
  page.on('filechooser', (chooser) => chooser.setFiles(picture).catch(() => {}));
  context.on('page', (other) => other.close().catch(() => {}));
  void context.addInitScript(keepOtherAppsClosed);
  return findings;
}

/** The browser would ask whether another app may open, which nobody can answer here. Until then it lets no touch through. */
function keepOtherAppsClosed() {
  const { click } = HTMLAnchorElement.prototype;
  HTMLAnchorElement.prototype.click = function () {
    if (/^(https?|blob|data):/.test(this.href)) click.call(this);
  };
}

/**
 * Brings up a keyboard while a field has the focus, as phones do: it lies over the page, whose size stays. Runs in the
 * page before the app.
 */
export function bringKeyboard() {
  const view = window.visualViewport;
  if (!view) return;
  let isOpen = false;
  Object.defineProperty(view, 'height', { get: () => (isOpen ? Math.round(innerHeight * 0.6) : innerHeight) });
  setInterval(() => {
    const isTyping = document.activeElement?.matches('textarea, input:not([type=checkbox], [type=radio])') === true;
    if (isTyping === isOpen) return;
    isOpen = isTyping;
    view.dispatchEvent(new Event('resize'));
  }, 200);
}
