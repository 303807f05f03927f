/**
 * A file of 34 bytes can hold a picture of 16,000 × 16,000 points. A few of them in one message would block the page for
 * a minute: each point takes time and memory, however small the file is.
 */

/** A picture with this many points may be as small a file as it likes. */
const FREE_POINTS = 4096 * 4096;
/** A larger one has to be a photo or a scan. Photos have about ten points for each byte, a short letter in black 900. */
const POINTS_PER_BYTE = 1000;
const MOST_POINTS = 250_000_000;

const LITTLE_ENDIAN = true;

/** Whether a picture is far larger than its file. Reads only the beginning, of a large photo one percent at most. */
export async function isBloated(file: ReadableStream<Uint8Array<ArrayBuffer>>): Promise<boolean> {
  const reader = file.getReader();
  const chunks: Uint8Array<ArrayBuffer>[] = [];
  let length = 0;
  const readTo = async (wanted: number) => {
    while (length < wanted) {
      const { value, done } = await reader.read();
      if (done) return false;
      chunks.push(value);
      length += value.length;
    }
    return true;
  };
  let points: number | undefined;
  while (points === undefined && (await readTo(2 * length || 1)))
    points = pointsOf(new DataView(await new Blob(chunks).arrayBuffer()));
  const excess = points && points > FREE_POINTS ? points : 0;
  const isTooLarge = excess > MOST_POINTS || !(await readTo(excess / POINTS_PER_BYTE));
  void reader.cancel();
  return isTooLarge;
}

/** How many points a picture has; 0 for other files. Undefined if the given beginning is too short to tell. */
export function pointsOf(file: DataView): number | undefined {
  try {
    const kind = textOf(file, 0, 8);
    if (kind.endsWith('PNG\r\n\x1a\n')) return file.getUint32(16) * file.getUint32(20);
    if (kind.startsWith('GIF8')) return pointsOfGif(file);
    if (kind.startsWith('ÿØ')) return pointsOfJpeg(file);
    if (kind.startsWith('BM')) return Math.abs(file.getInt32(18, LITTLE_ENDIAN) * file.getInt32(22, LITTLE_ENDIAN));
    if (kind.startsWith('RIFF')) return pointsOfWebp(file);
    return kind.endsWith('ftyp') ? pointsOfAvif(file) : 0;
  } catch (error) {
    if (error instanceof RangeError) return undefined;
    throw error;
  }
}

/** Browsers enlarge the picture to its first frame. */
function pointsOfGif(file: DataView) {
  const colours = file.getUint8(10);
  let at = 13 + (colours & 0x80 ? 3 * 2 ** ((colours & 7) + 1) : 0);
  while (file.getUint8(at) === 0x21) {
    at += 2;
    while (file.getUint8(at)) at += 1 + file.getUint8(at);
    at++;
  }
  const short = (from: number) => file.getUint16(from, LITTLE_ENDIAN);
  const [width, height] = [short(at + 1) + short(at + 5), short(at + 3) + short(at + 7)];
  return Math.max(short(6), width) * Math.max(short(8), height);
}

/** The size stands in the first frame's header, which may follow any number of other segments. */
function pointsOfJpeg(file: DataView) {
  for (let at = 2; ; at++) {
    const marker = file.getUint8(at) === 0xff ? file.getUint8(at + 1) : 0;
    if (marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker))
      return file.getUint16(at + 5) * file.getUint16(at + 7);
    const hasLength = marker > 1 && marker < 0xff && !(marker >= 0xd0 && marker <= 0xd7);
    if (hasLength) at += 1 + file.getUint16(at + 2);
  }
}

function pointsOfWebp(file: DataView) {
  const format = textOf(file, 12, 16);
  if (format === 'VP8X')
    return ((file.getUint32(23, LITTLE_ENDIAN) >>> 8) + 1) * ((file.getUint32(26, LITTLE_ENDIAN) >>> 8) + 1);
  if (format === 'VP8 ')
    return (file.getUint16(26, LITTLE_ENDIAN) & 0x3fff) * (file.getUint16(28, LITTLE_ENDIAN) & 0x3fff);
  const bits = file.getUint32(21, LITTLE_ENDIAN);
  return ((bits & 0x3fff) + 1) * (((bits >>> 14) & 0x3fff) + 1);
}

/** The sizes stand in the box "meta", and those of an animation in "moov". */
function pointsOfAvif(file: DataView) {
  const last = textOf(file, 8, file.getUint32(0)).includes('avis') ? 'moov' : 'meta';
  let end = 0;
  for (let kind = ''; kind !== last; ) {
    const length = file.getUint32(end);
    if (length < 8) return Number.POSITIVE_INFINITY; // its length would stand elsewhere, which only huge boxes need
    kind = textOf(file, end + 4, end + 8);
    end += length;
  }
  const sizes = textOf(file, 0, end).matchAll(/ispe|tkhd(.)/gs);
  const points = Array.from(sizes, ({ index, 1: version }) => {
    if (!version) return file.getUint32(index + 8) * file.getUint32(index + 12);
    const at = index + (version === '\0' ? 80 : 92);
    return file.getUint16(at) * file.getUint16(at + 4);
  });
  return Math.max(0, ...points);
}

/** Each byte as a character. Fails with a `RangeError`, as the functions of `DataView` do, if it isn't all there. */
const textOf = (file: DataView, from: number, to: number) =>
  new TextDecoder('latin1').decode(new Uint8Array(file.buffer, file.byteOffset + from, to - from));
