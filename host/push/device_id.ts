import { createHash } from 'node:crypto';

/**
 * A device asks for its messages with a secret that no chat server learns. Its name is the start of that secret's hash.
 * A server writes to a sending id, which is that name followed by a mark that the device made for this sign-in alone.
 */
const NAME_LENGTH = 32;
const SENDING_ID = /^[0-9a-f]{64}$/;

export const deviceOfSecret = (secret: string) =>
  createHash('sha256').update(secret).digest('hex').slice(0, NAME_LENGTH);

export const deviceOfSendingId = (sendingId: string) => sendingId.slice(0, NAME_LENGTH);

/** Reads a sending id. Servers may put the platform before it: "android_rn-v2:…". */
export function readSendingId(value: unknown): string | undefined {
  const id = typeof value === 'string' ? value.slice(value.lastIndexOf(':') + 1) : '';
  return SENDING_ID.test(id) ? id : undefined;
}
