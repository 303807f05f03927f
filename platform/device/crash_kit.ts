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
  /** Whether requests and console messages are added to a report. */
  autoBreadcrumbs: { xhr: boolean; console: boolean };
  /** Whether a report of this severity may be sent. Called without `level` for reports on how long screens take. */
  maySend: (level?: string) => boolean;
}

/** Reports what it is given and looks for nothing by itself: the app decides what is a crash. */
export function startCrashKit({ autoBreadcrumbs, maySend, ...options }: CrashKitOptions) {
  const { xhr, console } = autoBreadcrumbs;
  init({
    dataCollection: NO_PERSONAL_DATA,
    sendClientReports: false, // else it sends counts of reports that weren't sent
    defaultIntegrations: [
      eventFiltersIntegration(),
      linkedErrorsIntegration(),
      dedupeIntegration(),
      httpContextIntegration(),
      breadcrumbsIntegration({ dom: false, fetch: xhr, history: false, sentry: false, xhr }),
      ...(console ? [consoleIntegration()] : []),
      // Sends how long screens take.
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

/** Names the current screen in each report, and lists those that appeared before it. */
function followScreens(client: Parameters<typeof startBrowserTracingNavigationSpan>[0]) {
  Navigation.on('willAppear', ({ componentId: name }) => {
    addBreadcrumb({ category: 'navigation', message: name });
    startBrowserTracingNavigationSpan(client, { name });
  });
}

/** The page's policy allows requests to its own host alone, which relays the reports. */
const sendThroughRelay: typeof fetch = (address, { body, keepalive } = {}) =>
  relayFetch(String(address), { method: 'POST', body, keepalive, cookies: false });
