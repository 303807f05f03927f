/** The published kit of the crash-reporting service. It is large: load it only where reports are switched on. */
import { relayFetch } from '@platform/http/relay_fetch';
import { Navigation } from '@platform/navigation/navigation';
import {
  addBreadcrumb,
  type BrowserOptions,
  breadcrumbsIntegration,
  browserTracingCoreIntegration,
  consoleIntegration,
  dedupeIntegration,
  eventFiltersIntegration,
  httpContextIntegration,
  init,
  linkedErrorsIntegration,
  makeFetchTransport,
  startBrowserTracingNavigationSpan,
} from '@sentry/browser';

export { addBreadcrumb, captureException, setContext } from '@sentry/browser';

interface CrashKitOptions extends Omit<BrowserOptions, 'beforeSend' | 'integrations' | 'transport'> {
  /** Which of the app's doings go along with a report. */
  autoBreadcrumbs: { xhr: boolean; console: boolean };
  /** Whether something of this severity may leave the device. */
  maySend: (level?: string) => boolean;
}

/** Reports what it is given and looks for nothing by itself: the app decides what is a crash. */
export function startCrashKit({ autoBreadcrumbs, maySend, ...options }: CrashKitOptions) {
  const { xhr, console } = autoBreadcrumbs;
  init({
    dataCollection: NO_PERSONAL_DATA,
    sendClientReports: false, // or it reports that it reports nothing
    defaultIntegrations: [
      eventFiltersIntegration(),
      linkedErrorsIntegration(),
      dedupeIntegration(),
      httpContextIntegration(),
      breadcrumbsIntegration({ dom: false, fetch: xhr, history: false, sentry: false, xhr }),
      ...(console ? [consoleIntegration()] : []),
      // It reports how long screens take, which has no severity.
      ...(maySend() ? [browserTracingCoreIntegration(OWN_SCREENS)] : []),
    ],
    ...options,
    beforeSend: (event) => (maySend(event.level) ? event : null),
    integrations: [{ name: 'Screens', afterAllSetup: followScreens }],
    transport: (target) => makeFetchTransport(target, sendThroughRelay),
  });
}

const NO_PERSONAL_DATA: BrowserOptions['dataCollection'] = {
  userInfo: false,
  cookies: false,
  httpBodies: [],
  httpHeaders: { request: { allow: ['User-Agent'] }, response: false },
  urlQueryParams: false,
};

const OWN_SCREENS = { instrumentPageLoad: false, instrumentNavigation: false, instrumentBfcacheRestore: false };

/** Reports bear the name of the screen, and tell which came before. */
function followScreens(client: Parameters<typeof startBrowserTracingNavigationSpan>[0]) {
  Navigation.on('willAppear', ({ componentId: name }) => {
    addBreadcrumb({ category: 'navigation', message: name });
    startBrowserTracingNavigationSpan(client, { name });
  });
}

/** The page may ask no other server than its own host. */
const sendThroughRelay: typeof fetch = (address, { body, keepalive } = {}) =>
  relayFetch(String(address), { method: 'POST', body, keepalive, cookies: false });
