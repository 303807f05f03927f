// What app and media server say on the data channel: a type, then perhaps a payload, each one MessagePack object.
import type { Decoder, Encoder } from '@msgpack/msgpack';
import { strFromU8, strToU8, unzlibSync, zlibSync } from 'fflate';

export const DCMessageType = {
  Ping: 1,
  Pong: 2,
  SDP: 3,
  /** The share of packets lost, 0 to 1. */
  LossRate: 4,
  /** In seconds. */
  RoundTripTime: 5,
  /** In seconds. */
  Jitter: 6,
  /** The app asks without a payload; the server answers whether it grants the lock. */
  Lock: 7,
  Unlock: 8,
} as const;

export type DCMessageType = (typeof DCMessageType)[keyof typeof DCMessageType];

export interface DCMessage {
  mt: number;
  /** Of `SDP`: the description's JSON text. */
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

/** Fails for bytes that are no message. */
export function decodeDCMsg(decoder: Decoder, bytes: ArrayBuffer | Uint8Array): DCMessage {
  const [mt, payload] = decoder.decodeMulti(bytes);
  if (typeof mt !== 'number') throw new Error('dc message without a type');
  if (mt !== DCMessageType.SDP) return payload === undefined ? { mt } : { mt, payload };
  if (!(payload instanceof Uint8Array)) throw new Error('sdp message without a description');
  return { mt, payload: strFromU8(unzlibSync(payload)) };
}

/** A session description as it travels, on the data channel and on the websocket. */
export const compressDescription = (description: unknown) => zlibSync(strToU8(JSON.stringify(description)));
