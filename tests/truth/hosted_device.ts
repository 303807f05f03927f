/*
 * Lets a voyage, which runs in Node, steer a device that lives in a browser page. Each method
 * sends a function into the page, where `parts.loadDevice` gives the device's module, and hands
 * back what that function returns. The browser belongs to the caller, who has to close it.
 */
import type { DeviceName } from '../devices';
import { HostedApp } from '../hosted_app';
import type { Device } from './voyage';

/** Opens the app without screens, in a browser of its own. `log` gets what it writes to the console. */
export async function openHostedDevice(
  url: string,
  name: string,
  { device, log }: { device: DeviceName; log: (line: string) => void },
): Promise<Device & { close(): Promise<void> }> {
  const app = await HostedApp.start([url], { device });
  const { page } = app;
  page.on('console', (message) => log(`${message.type()} ${message.text()}`));
  return {
    name,
    // The function runs in the page and can't see the variables around it, so the values travel as
    // one argument, here a tuple.
    signIn: () =>
      page.evaluate(
        async ([url, name]) => {
          const device = await parts.loadDevice();
          // Sets up the databases and clients that signing in relies on.
          await device.start();
          await device.signIn(url, name);
        },
        [url, name] as const,
      ),
    act: (number) =>
      page.evaluate(async ([url, number]) => (await parts.loadDevice()).act(url, number), [url, number] as const),
    comeBack: () => page.evaluate(async () => (await parts.loadDevice()).comeBack()),
    lookThrough: () => page.evaluate(async (url) => (await parts.loadDevice()).lookThrough(url), url),
    readPicture: () =>
      page.evaluate(async (url) => {
        const device = await parts.loadDevice();
        // Comes before the reading, so that the picture includes what scrolling through the lists
        // brings in.
        await device.scrollThreadLists(url);
        return device.readPicture(url);
      }, url),
    readStretches: (since) =>
      page.evaluate(async ([url, since]) => (await parts.loadDevice()).readStretches(url, since), [
        url,
        since,
      ] as const),
    readOpenChannel: () => page.evaluate(async (url) => (await parts.loadDevice()).readOpenChannel(url), url),
    readSaved: () => page.evaluate(async (url) => (await parts.loadDevice()).readSaved(url), url),
    readSent: () => page.evaluate(async (url) => (await parts.loadDevice()).readSent(url), url),
    getConnectionId: () => page.evaluate(async (url) => (await parts.loadDevice()).getConnectionId(url), url),
    async restart() {
      // Opened anew before `startAgain`, which sets up the databases and clients once more and
      // then enters the app without a login.
      await app.openParts();
      await page.evaluate(async (url) => (await parts.loadDevice()).startAgain(url), url);
    },
    close: () => app.close(),
  };
}
