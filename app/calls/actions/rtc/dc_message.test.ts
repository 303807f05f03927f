/*
 * Checks the messages against literal bytes, so that encoding and decoding are held to the wire
 * format and not merely to each other. Node's zlib reads what the encoder has compressed.
 */
import { inflateSync } from 'node:zlib';
import { Decoder, Encoder } from '@msgpack/msgpack';
import { expect, test } from 'vitest';
import { DCMessageType, decodeDCMsg, encodeDCMsg } from './dc_message';

const [encoder, decoder] = [new Encoder(), new Decoder()];

test.each([
  [DCMessageType.Ping, undefined, [0x01]],
  [DCMessageType.Lock, true, [0x07, 0xc3]],
  [DCMessageType.Lock, false, [0x07, 0xc2]],
  [DCMessageType.LossRate, 0, [0x04, 0x00]],
])('type %i with %s is %j on the wire', (mt, payload, bytes) => {
  expect([...encodeDCMsg(encoder, mt, payload)]).toEqual(bytes);
  // `toEqual` ignores undefined properties, so the row without a payload matches too.
  expect(decodeDCMsg(decoder, Uint8Array.from(bytes).buffer)).toEqual({ mt, payload });
});

test('a description travels as its JSON in a zlib stream', () => {
  const description = { type: 'offer', sdp: 'v=0\r\ns=Zoë' };
  const bytes = encodeDCMsg(encoder, DCMessageType.SDP, description);
  // Skips one byte for the type and two for the MessagePack header of short binary data.
  expect(inflateSync(bytes.subarray(3)).toString()).toBe(JSON.stringify(description));
  expect(decodeDCMsg(decoder, bytes).payload).toBe(JSON.stringify(description));
});

test('what follows the payload is not read, and what is no message fails', () => {
  // MessagePack never uses 0xc1, so reading it would throw. Decoding stops after two objects.
  expect(decodeDCMsg(decoder, Uint8Array.of(0x07, 0xc3, 0xc1))).toEqual({ mt: 7, payload: true });
  // In turn: nothing, an invalid byte, a type that is no number, a missing description, and one
  // that isn't zlib data.
  for (const bytes of [[], [0xc1], [0xc3], [0x03], [0x03, 0xc4, 0x01, 0x00]]) {
    expect(() => decodeDCMsg(decoder, Uint8Array.from(bytes))).toThrow();
  }
});
