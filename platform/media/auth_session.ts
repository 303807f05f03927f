/**
 * Signing in on a chat server's own page, in a window of its own. That page leads back to a page of the host, which
 * hands the result to the app: see host/auth_pages.ts.
 */
import { Linking } from '@platform/react_native/linking';
import { platformText } from '@platform/text/texts';
import { withFreshPress } from './fresh_press';

export interface AuthResult {
  type: 'success' | 'dismiss';
  /** The address that the login page led back to. Its query holds the result. */
  url?: string;
}

interface Callback {
  number: string | null;
  url: string;
}

const GIVEN_UP_MS = 2000;

let app: BroadcastChannel | undefined;
/** The secret of the sign-in under way. An answer without it belongs to a sign-in that somebody else has begun. */
let number = '';
let finish: ((result: AuthResult) => void) | undefined;

/** The address to which the login page has to lead back. Chat servers must allow it. */
export const getAuthRedirect = () => `${location.origin}/auth/callback`;

/**
 * Opens the login page in a new window. Call it within a press: else WebKit opens no window, and the person is asked
 * for another press. Fails when the browser opens no window.
 *
 * Gives "dismiss" when the person is back here without having signed in. If they finish the sign-in after that, its
 * result arrives as a "url" event of `Linking`.
 */
export async function openAuthSession(loginUrl: string): Promise<AuthResult> {
  if (!/^https?:/.test(new URL(loginUrl).protocol)) throw new Error(`This is no login page: ${loginUrl}`);
  listen();
  finish?.({ type: 'dismiss' });
  number = crypto.randomUUID();
  await withFreshPress(platformText('platform.confirm.sign_in'), 'platform.confirm.sign_in.button', async () =>
    // Each time another address: the browser may have kept a gateway's page under the former one.
    openWindow(`/auth/start?${Date.now()}#${new URLSearchParams({ number, to: loginUrl })}`),
  );
  return new Promise<AuthResult>((resolve) => {
    const stopWaiting = onReturn(() => finish?.({ type: 'dismiss' }));
    finish = (result) => {
      finish = undefined;
      stopWaiting();
      resolve(result);
    };
  });
}

function openWindow(address: string) {
  if (!window.open(address, '_blank')) throw new DOMException('The browser opened no window', 'NotAllowedError');
}

function listen() {
  if (app) return;
  app = new BroadcastChannel('sign-in');
  app.addEventListener('message', ({ data }: MessageEvent<Callback>) => {
    if (!data.number || data.number !== number) return;
    number = '';
    app?.postMessage({ received: data.number });
    if (finish) finish({ type: 'success', url: data.url });
    else Linking.emit('url', { url: data.url });
  });
}

/**
 * Calls back when this window has had the focus for `GIVEN_UP_MS`. The login window can't be asked instead: its handle
 * says "closed" from the start.
 */
function onReturn(callback: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const onFocus = () => {
    timer = setTimeout(callback, GIVEN_UP_MS);
  };
  const onBlur = () => clearTimeout(timer);
  window.addEventListener('focus', onFocus);
  window.addEventListener('blur', onBlur);
  return () => {
    onBlur();
    window.removeEventListener('focus', onFocus);
    window.removeEventListener('blur', onBlur);
  };
}
