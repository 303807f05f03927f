import { expect } from 'vitest';
import type { HostedApp } from './hosted_app';

/** No window of this browser is ever hidden. */
export const setVisibility = ({ page }: HostedApp, state: DocumentVisibilityState) =>
  page.evaluate((value) => {
    Object.defineProperty(document, 'visibilityState', { value, configurable: true });
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
  }, state);

/** What the service worker has and a page hasn't. */
interface WorkerScope {
  registration: ServiceWorkerRegistration;
  NotificationEvent: new (type: string, init: { notification: Notification; action?: string }) => Event;
}

/** As the system would do it: the browser offers no way to tap a real notification. */
export async function tapNotification({ context, page }: HostedApp, reply?: string) {
  const tap = async () =>
    context.serviceWorkers()[0]?.evaluate(async (typed) => {
      const worker = self as unknown as WorkerScope;
      const [notification] = await worker.registration.getNotifications();
      if (!notification) return false;
      const event = new worker.NotificationEvent('notificationclick', {
        notification,
        action: typed && 'REPLY_ACTION',
      });
      return self.dispatchEvent(Object.defineProperty(event, 'reply', { value: typed }));
    }, reply);
  await page.waitForTimeout(500); // Chromium may drop a notification that is asked for while it is being shown
  await expect.poll(tap).toBe(true);
}
