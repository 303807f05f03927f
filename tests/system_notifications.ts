import { DELIVERED_LOCK } from '@platform/notifications/notification';
import type { TestServer } from '@server/testing/test_server';
import { expect } from 'vitest';
import type { HostedApp } from './hosted_app';

/** Makes the page take itself for hidden or visible, since no window of this browser is ever hidden. */
export const setVisibility = ({ page }: Pick<HostedApp, 'page'>, state: DocumentVisibilityState) =>
  page.evaluate((value) => {
    Object.defineProperty(document, 'visibilityState', { value, configurable: true });
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
  }, state);

/** Waits until the host knows the device, so that messages reach it. The first request for them is refused. */
export const whenKnown = ({ asked }: HostedApp) =>
  expect.poll(() => asked.filter((path) => path === '/push/events').length).toBeGreaterThan(1);

/**
 * Presses the app's banner and gives its text. The banner stays for a few seconds only, in which a busy machine may not
 * get a finger onto it.
 */
export const pressBanner = ({ page }: HostedApp) =>
  page
    .getByRole('alert')
    .getByRole('button')
    .evaluate((button: HTMLElement) => {
      button.click();
      return button.textContent;
    });

/** What the service worker has and a page hasn't. */
interface WorkerScope {
  registration: ServiceWorkerRegistration;
  NotificationEvent: new (type: string, init: { notification: Notification; action?: string }) => Event;
}

/** Title, text and actions of each notification that the system shows. */
export const shownNotifications = async ({ context }: HostedApp) =>
  context
    .serviceWorkers()
    .at(-1)
    ?.evaluate(async (lock) => {
      const { registration } = self as unknown as WorkerScope;
      const shown = await navigator.locks.request(lock, () => registration.getNotifications());
      return shown.map((one) => ({
        title: one.title,
        body: one.body,
        canReply: Reflect.get(one, 'actions').length > 0,
      }));
    }, DELIVERED_LOCK);

/** Taps a notification, as the system would do it: the browser offers no way to tap a real one. */
export async function tapNotification({ context }: HostedApp, reply?: string) {
  const tap = async () =>
    context
      .serviceWorkers()
      .at(-1)
      ?.evaluate(
        async ({ lock, typed }) => {
          const worker = self as unknown as WorkerScope;
          const [notification] = await navigator.locks.request(lock, () => worker.registration.getNotifications());
          if (!notification) return false;
          const event = new worker.NotificationEvent('notificationclick', {
            notification,
            action: typed && 'REPLY_ACTION',
          });
          return self.dispatchEvent(Object.defineProperty(event, 'reply', { value: typed }));
        },
        { lock: DELIVERED_LOCK, typed: reply },
      );
  await expect.poll(tap).toBe(true);
}

/** Gives the server a lock, and waits until the app has stored that and left a cover for its service worker. */
export async function switchOnLock({ page }: HostedApp, chat: TestServer) {
  await page.evaluate(() => {
    let hasCover = false;
    const encrypt = crypto.subtle.encrypt.bind(crypto.subtle);
    crypto.subtle.encrypt = (method, key, text) => {
      hasCover = new TextDecoder().decode(text).includes('"cover"');
      return encrypt(method, key, text);
    };
    const { put } = IDBObjectStore.prototype;
    IDBObjectStore.prototype.put = function (value, name) {
      const note = () => document.body.setAttribute('data-stored', '');
      if (hasCover) this.transaction.addEventListener('complete', note);
      return put.call(this, value, name);
    };
  });
  await chat.control('config', { MobileEnableBiometrics: 'true' });
  await page.locator('body[data-stored]').waitFor({ state: 'attached' });
}
