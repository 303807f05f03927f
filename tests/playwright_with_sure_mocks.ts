import { type PlaywrightProviderOptions, playwright } from '@vitest/browser-playwright';
import type { Frame, Page, Route } from 'playwright';

/**
 * Vitest's browser, but a mock is in force before the test's file is loaded. On a busy machine a frame may still ask for
 * modules past an interception that the browser has confirmed, and all tests of the file would have the real ones.
 */
export function playwrightWithSureMocks(options: PlaywrightProviderOptions): ReturnType<typeof playwright> {
  const provider = playwright(options);
  return {
    ...provider,
    providerFactory(project) {
      const browser = provider.providerFactory(project);
      const { mocker } = browser;
      if (!mocker) return browser;
      const register = mocker.register.bind(mocker);
      mocker.register = async (session, module) => {
        await register(session, module);
        const { page } = browser.getCommandsContext(session) as { page: Page };
        await Promise.all(page.frames().slice(1).map(waitForInterception));
      };
      return browser;
    },
  };
}

const PROBE = '/is_intercepted';

async function waitForInterception(frame: Frame) {
  const page = frame.page();
  const answer = (route: Route) => route.fulfill({ status: 204 });
  await page.route(`**${PROBE}`, answer);
  const ask = async (probe: string) => {
    while ((await fetch(probe)).status !== 204);
  };
  await frame.evaluate(ask, PROBE).catch(() => undefined); // the frame has gone
  await page.unroute(`**${PROBE}`, answer);
}
