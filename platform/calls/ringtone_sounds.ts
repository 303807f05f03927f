interface Tune {
  /** Seconds from one step to the next. */
  step: number;
  /** One for each step, in semitones above the A of 440 Hz. `null` is a rest. */
  notes: (number | null)[];
  /** Seconds in which a note fades to about a third. */
  decay: number;
  /** Seconds of the whole loop, with the silence before it begins again. */
  length: number;
}

const CALM: Tune = { step: 0.42, notes: [3, 7, 10, null, 5, 10], decay: 0.45, length: 4.6 };
const TUNES = new Map<string, Tune>([
  ['calls_dynamic', { step: 0.13, notes: [0, 7, 12, 7, 3, 10, 15, 10, 5, 12, 17, 19], decay: 0.14, length: 2.6 }],
  [
    'calls_urgent',
    { step: 0.08, notes: [14, 10, 14, 10, 14, 10, null, null, 14, 10, 14, 10, 14, 10], decay: 0.07, length: 1.8 },
  ],
  ['calls_cheerful', { step: 0.16, notes: [3, 7, 10, 15, null, 12, 15, null, 19], decay: 0.2, length: 2.9 }],
]);

const SAMPLE_RATE = 22_050;
const ATTACK_SECONDS = 0.006;
const VOLUME = 0.3;

/** One loop of a ringtone as a WAVE file. It is computed rather than fetched, so it rings without delay. */
export function ringtoneFile(name: string) {
  const samples = render(TUNES.get(name) ?? CALM);
  return new Blob([waveHeader(samples.byteLength), samples], { type: 'audio/wav' });
}

function render({ step, notes, decay, length }: Tune) {
  const mix = new Float32Array(Math.round(length * SAMPLE_RATE));
  notes.forEach((note, index) => {
    if (note === null) return;
    const start = Math.round(index * step * SAMPLE_RATE);
    strike(mix.subarray(start, start + Math.round(7 * decay * SAMPLE_RATE)), 440 * 2 ** (note / 12), decay);
  });
  return Int16Array.from(mix, (level) => Math.tanh(level * VOLUME) * 0x7fff);
}

/** Adds a note that sounds like a struck wooden bar, whose overtone fades sooner than its tone. */
function strike(mix: Float32Array, hertz: number, decay: number) {
  mix.forEach((level, index) => {
    const time = index / SAMPLE_RATE;
    const phase = 2 * Math.PI * hertz * time;
    const fall = Math.exp(-time / decay);
    const tone = Math.sin(phase) * fall + 0.3 * Math.sin(4 * phase) * fall ** 4;
    mix[index] = level + tone * Math.min(1, time / ATTACK_SECONDS);
  });
}

/** The header of a file with one channel of 16 bits. */
function waveHeader(dataBytes: number) {
  const header = new Uint8Array(44);
  const text = (offset: number, value: string) => header.set(new TextEncoder().encode(value), offset);
  const view = new DataView(header.buffer);
  text(0, 'RIFF');
  view.setUint32(4, 36 + dataBytes, true);
  text(8, 'WAVEfmt ');
  view.setUint32(16, 16, true); // bytes of the format that follows
  view.setUint16(20, 1, true); // uncompressed
  view.setUint16(22, 1, true); // channels
  view.setUint32(24, SAMPLE_RATE, true);
  view.setUint32(28, SAMPLE_RATE * 2, true); // bytes a second
  view.setUint16(32, 2, true); // bytes a sample
  view.setUint16(34, 16, true); // bits a sample
  text(36, 'data');
  view.setUint32(40, dataBytes, true);
  return header;
}
