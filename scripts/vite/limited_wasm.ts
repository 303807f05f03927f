/**
 * Lets a WebAssembly module end by itself when it has run for long, or wants too much memory. Safari never ends one, not
 * even together with its worker: a core would stay busy until the app is closed.
 *
 * The format: https://webassembly.github.io/spec/core/binary/
 */
const HEADER_LENGTH = 8;
const [MEMORIES, GLOBALS, CODE] = [5, 6, 10];

const LOOP = 0x03;
const [BRANCHES, TYPED_SELECT, SHORT_FRACTION, LONG_FRACTION, LONGER_CODE, LAST] = [0x0e, 0x1c, 0x43, 0x44, 0xfc, 0xc4];
/** The other instructions with numbers behind them, from the first to the last of a kind, and how many. */
const NUMBERS = [
  [0x02, 0x04, 1],
  [0x0c, 0x0d, 1],
  [0x10, 0x10, 1],
  [0x11, 0x11, 2],
  [0x20, 0x26, 1],
  [0x28, 0x3e, 2],
  [0x3f, 0x42, 1],
] as const;
/** The same for instructions that begin with `LONGER_CODE`, by their second number. */
const NUMBERS_OF_LONGER: Record<number, number> = { 8: 2, 9: 1, 10: 2, 11: 1 };

/** `rounds` tells how often all its loops together may begin anew, and `memory` is in pages of 64 kB. */
export function limitWasm(module: Buffer, { rounds, memory }: { rounds: number; memory: number }): Buffer {
  const reader = new Reader(module, HEADER_LENGTH);
  const parts = [module.subarray(0, HEADER_LENGTH)];
  let counter = 0;
  while (reader.at < module.length) {
    const kind = reader.byte();
    let content = reader.bytes(reader.number());
    const inner = new Reader(content);
    if (kind === MEMORIES) content = Buffer.from([1, 1, content.at(2) ?? 0, ...encode(memory)]);
    if (kind === GLOBALS) {
      counter = inner.number(); // the new one comes after the others
      const value = [0x7f, 1, 0x41, ...encode(rounds, { isSigned: true }), 0x0b];
      content = Buffer.concat([bytes(encode(counter + 1)), content.subarray(inner.at), bytes(value)]);
    }
    if (kind === CODE) content = countLoops(inner, counter);
    parts.push(bytes([kind, ...encode(content.length)]), content);
  }
  return Buffer.concat(parts);
}

/** At the beginning of each loop, this ends the module if the counter is at 0, and else takes 1 off it. */
function countLoops(code: Reader, counter: number) {
  const get = [0x23, ...encode(counter)];
  const check = bytes([...get, 0x45, 0x04, 0x40, 0x00, 0x0b, ...get, 0x41, 1, 0x6b, 0x24, ...encode(counter)]);
  const functions = code.number();
  const parts = [bytes(encode(functions))];
  for (let left = functions; left; left--) {
    const body = new Reader(code.bytes(code.number()));
    const changed = [];
    let from = 0;
    for (let kinds = body.number(); kinds; kinds--) body.skip(1, 1);
    while (body.at < body.content.length) {
      if (!skipInstruction(body)) continue;
      changed.push(body.content.subarray(from, body.at), check);
      from = body.at;
    }
    const whole = Buffer.concat([...changed, body.content.subarray(from)]);
    parts.push(bytes(encode(whole.length)), whole);
  }
  return Buffer.concat(parts);
}

/** Tells whether it begins a loop. */
function skipInstruction(body: Reader): boolean {
  const code = body.byte();
  const [, , numbers = 0] = NUMBERS.find(([first, last]) => code >= first && code <= last) ?? [];
  if (code === BRANCHES) body.skip(body.number() + 1);
  else if (code === TYPED_SELECT) body.skip(body.number());
  else if (code === SHORT_FRACTION) body.bytes(4);
  else if (code === LONG_FRACTION) body.bytes(8);
  else if (code === LONGER_CODE) body.skip(NUMBERS_OF_LONGER[body.number()] ?? 0);
  else if (code > LAST) throw new Error(`The module has an unknown instruction: ${code}`);
  else body.skip(numbers);
  return code === LOOP;
}

class Reader {
  readonly content: Buffer;
  at: number;

  constructor(content: Buffer, at = 0) {
    this.content = content;
    this.at = at;
  }

  byte = () => this.content.readUInt8(this.at++);

  bytes(length: number) {
    this.at += length;
    return this.content.subarray(this.at - length, this.at);
  }

  /** Numbers have seven bits in each byte, the lowest first. All but the last byte have the eighth bit too. */
  number() {
    let number = 0;
    for (let factor = 1; ; factor *= 128) {
      const byte = this.byte();
      number += (byte & 127) * factor;
      if (byte < 128) return number;
    }
  }

  skip(numbers: number, bytes = 0) {
    for (let left = numbers; left; left--) this.number();
    this.at += bytes;
  }
}

const bytes = (values: number[]) => Buffer.from(values);

function encode(number: number, { isSigned = false } = {}): number[] {
  const isLast = number < (isSigned ? 64 : 128);
  return isLast ? [number] : [(number % 128) + 128, ...encode(Math.floor(number / 128), { isSigned })];
}
