/** The device's own lock (fingerprint, face, PIN), which a browser offers as a key that only the owner can use. */
import { displayName } from './application';
import { ScreenCover } from './screen_cover';

interface AuthenticateOptions {
  /** Shown where the device asks for the first time; later prompts have the browser's words. */
  reason: string;
  /** Without effect: browsers always accept the device's PIN as well as a fingerprint. */
  fallback?: boolean;
  supressEnterPassword?: boolean;
  /** Blurs the app during the prompt. After a refusal the blur stays until `removeBlurEffect`. */
  blurOnAuthenticate?: boolean;
}

const KEY_ID = 'lock key';
// The flag "user verified" in byte 32:
// https://developer.mozilla.org/en-US/docs/Web/API/Web_Authentication_API/Authenticator_data
const VERIFIED = 4;

const cover = new ScreenCover();
let running: Promise<boolean> | undefined;

/** Whether the device has a lock to ask for. Without one the browser would never answer `authenticate`. */
export async function isDeviceSecured() {
  const { PublicKeyCredential: Keys } = globalThis;
  return Boolean(await Keys?.isUserVerifyingPlatformAuthenticatorAvailable());
}

/**
 * Asks for the fingerprint, the face or the PIN, and gives true for the owner. Fails when the person refuses. A call
 * while a prompt is open gets the answer to that prompt.
 */
export function authenticate({ reason, blurOnAuthenticate = false }: AuthenticateOptions) {
  running ??= behindCover(() => proveOwner(reason), { blurred: blurOnAuthenticate }).finally(() => {
    running = undefined;
  });
  return running;
}

export const removeBlurEffect = () => cover.hide();

/** Blocks the app until `work` has ended. Only dialogs that open meanwhile can be used. */
export async function coverWhile(work: Promise<unknown>) {
  const ownCover = new ScreenCover();
  ownCover.show({ blurred: false });
  await work.finally(() => ownCover.hide());
}

async function behindCover(prompt: () => Promise<boolean>, { blurred }: { blurred: boolean }) {
  cover.show({ blurred });
  let proved = false;
  try {
    proved = await prompt();
    return proved;
  } finally {
    if (proved || !blurred) cover.hide();
  }
}

async function proveOwner(reason: string) {
  const known = localStorage.getItem(KEY_ID);
  try {
    const key = known ? await askForKey(known) : await makeKey(reason);
    if (!(key instanceof PublicKeyCredential)) return false;
    localStorage.setItem(KEY_ID, key.id);
    return isVerified(key.response);
  } catch (error) {
    // The device may have lost the key. The next call then makes a new one, which asks for the same proof.
    localStorage.removeItem(KEY_ID);
    throw error;
  }
}

const askForKey = (id: string) =>
  navigator.credentials.get({
    publicKey: {
      challenge: randomBytes(),
      allowCredentials: [{ type: 'public-key', id: fromBase64Url(id), transports: ['internal'] }],
      userVerification: 'required',
    },
  });

const makeKey = (reason: string) =>
  navigator.credentials.create({
    publicKey: {
      challenge: randomBytes(),
      rp: { name: displayName },
      user: { id: new TextEncoder().encode(displayName), name: reason, displayName: reason },
      pubKeyCredParams: [-7, -257].map((alg) => ({ type: 'public-key', alg })), // ES256, RS256
      authenticatorSelection: { authenticatorAttachment: 'platform', userVerification: 'required' },
    },
  });

function isVerified(response: AuthenticatorResponse) {
  const signed = response instanceof AuthenticatorAttestationResponse ? response.getAuthenticatorData() : undefined;
  const data = response instanceof AuthenticatorAssertionResponse ? response.authenticatorData : signed;
  return data ? Boolean((new Uint8Array(data)[32] ?? 0) & VERIFIED) : false;
}

const randomBytes = () => crypto.getRandomValues(new Uint8Array(32));

const fromBase64Url = (text: string) =>
  Uint8Array.from(atob(text.replaceAll('-', '+').replaceAll('_', '/')), (character) => character.charCodeAt(0));
