import { openApp } from '@platform/device/leaving';
import { isCancelled, withFreshPress } from '@platform/media/fresh_press';
import { platformText } from '@platform/text/texts';
import { Alert } from './alert';

interface LinkEvent {
  url: string;
}
type Listener = (event: LinkEvent) => void;

/** Addresses that may be opened. Schemes that run script or read the page's own data may not. */
const OPENABLE = /^(?!(?:javascript|data|vbscript|blob|file|about|filesystem):)[a-z][a-z\d+.-]*:/i;
const ON_PAGES = /^https?:/i;
const CHAT_SCHEME = /^web\+chat:\/\//i;

const listeners = new Set<Listener>();
let initialTaken = false;
let watching = false;

/** Opens addresses outside the app, and reports links that lead into it. */
export const Linking = {
  /**
   * Fails when the address may not be opened. If the browser opens windows only during a press, a dialog asks for one.
   */
  async openURL(url: string) {
    const address = url.trim();
    if (!OPENABLE.test(address) || !URL.canParse(address)) throw new Error(`This address can't be opened: ${url}`);
    if (ON_PAGES.test(address)) await openPage(address);
    else openElsewhere(address);
  },

  /** A page can't open the browser's settings, but it can say where they are. */
  async openSettings() {
    Alert.alert('', platformText('platform.site_settings'));
  },

  /** The link that started the app, or null. It is given once: a reload is no new link. */
  async getInitialURL() {
    if (initialTaken || !globalThis.location) return null;
    initialTaken = true;
    const link = linkIn(location.href);
    if (link) history.replaceState(history.state, '', '/');
    return link;
  },

  addEventListener(_name: 'url', listener: Listener) {
    watch();
    listeners.add(listener);
    return { remove: () => void listeners.delete(listener) };
  },

  /** Call it with a link that has come in: from a tapped notification, or from a page that the app sent the user to. */
  emit(_name: 'url', event: LinkEvent) {
    for (const listener of [...listeners]) listener(event);
  },

  reset() {
    listeners.clear();
    initialTaken = false;
  },
};

async function openPage(address: string) {
  try {
    await withFreshPress(address, 'platform.confirm.continue', async () => openWindow(address));
  } catch (error) {
    if (!isCancelled(error)) throw error;
  }
}

function openWindow(address: string) {
  // With the feature "noopener" `window.open` gives null even for a window that has opened:
  // https://developer.mozilla.org/en-US/docs/Web/API/Window/open
  const page = window.open('', '_blank');
  if (!page) throw new DOMException('The browser opened no window', 'NotAllowedError');
  page.opener = null;
  page.location.href = address;
}

/** Opens mail, telephone and other apps. `window.open` would leave an empty window behind for them. */
function openElsewhere(address: string) {
  const link = document.createElement('a');
  link.href = address;
  link.rel = 'noopener';
  openApp(link);
}

/**
 * The link in an address of this app, as in "/link?to=…". Anybody can make such an address, so a link to the app's own
 * sign-in pages is ignored: it would finish a waiting sign-in with a stranger's session.
 */
function linkIn(address: string) {
  const { origin, pathname, searchParams } = new URL(address);
  const link = pathname === '/link' ? searchParams.get('to')?.replace(CHAT_SCHEME, 'https://') : undefined;
  return link && !link.startsWith(`${origin}/auth/`) ? link : null;
}

interface LaunchQueue {
  setConsumer(consumer: (launch: { targetURL?: string }) => void): void;
}

/**
 * The system hands links to the window that is open already. The first one may be the link that opened the window. It
 * isn't reported here, since `getInitialURL` gives it: https://developer.mozilla.org/en-US/docs/Web/API/LaunchQueue
 */
function watch() {
  const { launchQueue } = globalThis as { launchQueue?: LaunchQueue };
  if (watching || !launchQueue) return;
  watching = true;
  let first: string | undefined = performance.getEntriesByType('navigation')[0]?.name;
  launchQueue.setConsumer(({ targetURL }) => {
    const link = targetURL && targetURL !== first ? linkIn(targetURL) : null;
    first = undefined;
    if (link) Linking.emit('url', { url: link });
  });
}
