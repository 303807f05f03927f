/**
 * The device asks the host for its push messages with a secret that no chat server learns. For each sign-in, the chat
 * server gets a sending id of its own: the device's token, followed by a mark of this sign-in. Both parts are hashes
 * made with the secret. So no chat server can listen to the messages, or send any in another server's name; and
 * messages that still come for an earlier sign-in can be told apart.
 */
import { getSignInName, list, secrets } from '@platform/credentials/credentials';

const SECRET = 'push listening';
const PART_BYTES = 16;

export async function listeningSecret(): Promise<string> {
  const known = await secrets.get(SECRET);
  if (known) return known;
  await secrets.change(SECRET, (madeMeanwhile) => madeMeanwhile ?? crypto.randomUUID());
  return listeningSecret();
}

/** The name by which the host finds this device. */
export const deviceToken = async () => asPart(await crypto.subtle.digest('SHA-256', bytesOf(await listeningSecret())));

/** The mark of the present sign-in to a server. */
export async function serverMark(serverUrl: string) {
  const signIn = await getSignInName(serverUrl);
  const method = { name: 'HMAC', hash: 'SHA-256' };
  const isExtractable = false;
  const key = await crypto.subtle.importKey('raw', bytesOf(await listeningSecret()), method, isExtractable, ['sign']);
  return asPart(await crypto.subtle.sign(method, key, bytesOf(signIn ? `${serverUrl} ${signIn}` : serverUrl)));
}

export const sendingId = async (serverUrl: string) => (await deviceToken()) + (await serverMark(serverUrl));

/** The server that was given this sending id, if that sign-in hasn't ended. */
export async function findSender(id: unknown): Promise<string | undefined> {
  for (const { serverUrl } of await list()) if (id === (await sendingId(serverUrl))) return serverUrl;
  return undefined;
}

const bytesOf = (text: string) => new TextEncoder().encode(text);

const asPart = (hash: ArrayBuffer) =>
  Array.from(new Uint8Array(hash, 0, PART_BYTES), (byte) => byte.toString(16).padStart(2, '0')).join('');
