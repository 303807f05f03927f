/** Encodes the messages of the data channel, and session descriptions, which also travel over the websocket. */
import { deflateSync, inflateSync } from 'node:zlib';
import { decodeMulti, encode } from '@msgpack/msgpack';
import { invalid } from '@server/http/answer';
import { Fields } from '@server/http/fields';

/** The types 4 to 6 tell a client's connection quality. This server ignores them. */
export const ChannelMessage = { PING: 1, PONG: 2, SDP: 3, LOCK: 7, UNLOCK: 8 } as const;

export interface Description {
  type: 'offer' | 'answer';
  sdp: string;
}

const MOST_BYTES = 2 ** 20;

export const writeChannelMessage = (...parts: [type: number, payload?: unknown]) =>
  Buffer.concat(parts.map((part) => encode(part)));

export function readChannelMessage(bytes: Uint8Array) {
  const [type, payload] = decodeMulti(bytes);
  return { type, payload };
}

export const packDescription = (description: Description) => deflateSync(JSON.stringify(description));

export function unpackDescription(packed: unknown): Description {
  const fields = new Fields(inflate(packed));
  const type = fields.text('type');
  if (type !== 'offer' && type !== 'answer') throw invalid('description');
  return { type, sdp: fields.text('sdp') };
}

function inflate(packed: unknown): unknown {
  try {
    return packed instanceof Uint8Array && JSON.parse(inflateSync(packed, { maxOutputLength: MOST_BYTES }).toString());
  } catch {
    return undefined;
  }
}
