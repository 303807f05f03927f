// The messages on the data channel: a type and sometimes a payload, each encoded as a MessagePack object.
import type { Decoder, Encoder } from '@msgpack/msgpack';
import { strFromU8, strToU8, unzlibSync, zlibSync } from 'fflate';

export const DCMessageType = {
  Ping: 1,
  Pong: 2,
  SDP: 3,
  /** The share of lost packets, from 0 to 1. */
  LossRate: 4,
  /** In seconds. */
  RoundTripTime: 5,
  /** In seconds. */
  Jitter: 6,
  /** The app sends it without a payload to ask for the lock. The server answers with whether it grants it. */
  Lock: 7,
  Unlock: 8,
} as const;

export type DCMessageType = (typeof DCMessageType)[keyof typeof DCMessageType];

export interface DCMessage {
  mt: number;
  /** For `SDP`, the session description as JSON. */
  payload?: unknown;
}

export function encodeDCMsg(encoder: Encoder, type: DCMessageType, payload?: unknown): Uint8Array<ArrayBuffer> {
  const head = encoder.encode(type);
  if (payload === undefined) return Uint8Array.from(head);
  const body = encoder.encode(type === DCMessageType.SDP ? compressDescription(payload) : payload);
  const message = new Uint8Array(head.length + body.length);
  message.set(head);
  message.set(body, head.length);
  return message;
}

/** Throws if the bytes aren't a message. */
export function decodeDCMsg(decoder: Decoder, bytes: ArrayBuffer | Uint8Array): DCMessage {
  const [mt, payload] = decoder.decodeMulti(bytes);
  if (typeof mt !== 'number') throw new Error('dc message without a type');
  if (mt !== DCMessageType.SDP) return payload === undefined ? { mt } : { mt, payload };
  if (!(payload instanceof Uint8Array)) throw new Error('sdp message without a description');
  return { mt, payload: strFromU8(unzlibSync(payload)) };
}

/** Compresses a session description for the data channel or the websocket. */
export const compressDescription = (description: unknown) => zlibSync(strToU8(JSON.stringify(description)));
