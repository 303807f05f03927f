const RATE = 8000;
const SECONDS = 12;
const HEADER_BYTES = 44;
/** In hertz; one is struck each second. */
const PITCHES = [659, 523, 587, 392, 392, 587, 659, 523];

/** A chime, as a WAV file with one channel of 16 bits. */
export function bells() {
  const file = Buffer.alloc(HEADER_BYTES + RATE * SECONDS * 2);
  file.write('RIFF....WAVEfmt ');
  file.writeUInt32LE(file.length - 8, 4);
  file.writeUInt32LE(16, 16); // the length of the format
  file.writeUInt16LE(1, 20); // plain samples
  file.writeUInt16LE(1, 22); // channels
  file.writeUInt32LE(RATE, 24);
  file.writeUInt32LE(RATE * 2, 28); // bytes a second
  file.writeUInt16LE(2, 32); // bytes a sample
  file.writeUInt16LE(16, 34); // bits a sample
  file.write('data', 36);
  file.writeUInt32LE(file.length - HEADER_BYTES, 40);
  for (let at = 0; at < RATE * SECONDS; at++) file.writeInt16LE(sampleAt(at / RATE), HEADER_BYTES + at * 2);
  return file;
}

function sampleAt(time: number) {
  const pitch = PITCHES[Math.floor(time) % PITCHES.length] ?? 0;
  const since = time % 1;
  return Math.round(9000 * Math.exp(-5 * since) * Math.sin(2 * Math.PI * pitch * since));
}
