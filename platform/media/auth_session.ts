/**
 * Signing in on a chat server's own page, in a window of its own. That page sends the window back to the host, whose
 * last page tells the app: see host/auth_pages.ts.
 */
import { Linking } from '@platform/react_native/linking';
import { withFreshPress } from './fresh_press';

export interface AuthResult {
  type: 'success' | 'dismiss';
  /** The address that the login page led back to, with what it says in its query. */
  url?: string;
}

interface Callback {
  number: string | null;
  url: string;
}

const GIVEN_UP_MS = 2000;

let app: BroadcastChannel | undefined;
/** The running attempt's secret. Whatever comes without it was begun by somebody else. */
let number = '';
let finish: ((result: AuthResult) => void) | undefined;

/** Where the login page has to lead back to. Chat servers must allow it. */
export const getAuthRedirect = () => `${location.origin}/auth/callback`;

/**
 * Call it within a press: WebKit opens no window later, and the person is asked for another.
 * Fails when the browser opens no window. "dismiss": the person is back here without having signed in. A sign-in that
 * is finished after that still arrives, as a link into the app.
 */
export async function openAuthSession(loginUrl: string): Promise<AuthResult> {
  if (!/^https?:/.test(new URL(loginUrl).protocol)) throw new Error(`This is no login page: ${loginUrl}`);
  listen();
  finish?.({ type: 'dismiss' });
  number = crypto.randomUUID();
  await withFreshPress('platform.confirm.sign_in', 'platform.confirm.sign_in.button', async () =>
    openWindow(`/auth/start#${new URLSearchParams({ number, to: loginUrl })}`),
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

/** Calls when this window has had the focus for a while. Its handle on the other one says "closed" from the start. */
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
