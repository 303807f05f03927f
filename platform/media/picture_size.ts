/** A file of 34 bytes can hold a picture of 16,000 × 16,000 points. Cameras make photos of 100 megapixels. */
export const MOST_POINTS = 110_000_000;
/** Chromium unpacks pictures beside the page, but larger ones while the page stands still, each time that it draws them. */
export const MOST_SMOOTH_POINTS = 66_000_000;
/** What a point of an animation counts, since each frame takes the time anew. */
const ANIMATED = 7.9;
/** Some larger animations would stop a page of Chromium. A recording of a screen has 1280 × 720 points or some more. */
const MOST_MOVING_POINTS = 1_050_000;
/** No picture is as long. */
const MOST_BYTES = 100_000_000;
/** What a server packs for the way can become a thousand times as long. Few do that to photos, which don't gain by it. */
const MOST_UNPACKED_BYTES = 30_000_000;
/** A JPEG can draw itself in several scans, as a rule ten. Each takes time for the whole picture, however short it is. */
const MOST_SCANS = 20;
/** The last place, in bytes, at which a PNG begins as a rule. */
const LATE = 1_000_000;
/** Previews that stand in the record of a file have some hundred points. */
const MOST_PREVIEW_POINTS = 1_000_000;

const LITTLE_ENDIAN = true;

type Bytes = Uint8Array<ArrayBuffer>;

/** Passes a picture's file on, and fails if it is longer than any picture, or would take endless time to draw. */
export function withinBounds({ isPacked }: { isPacked: boolean }): TransformStream<Bytes, Bytes> {
  const mostBytes = isPacked ? MOST_UNPACKED_BYTES : MOST_BYTES;
  let length = 0;
  let scans = 0;
  let rest = new Uint8Array();
  return new TransformStream({
    transform(chunk, controller) {
      length += chunk.length;
      const part = new Uint8Array(rest.length + chunk.length);
      part.set(rest);
      part.set(chunk, rest.length);
      scans += scansIn(part);
      rest = part.slice(-4); // a scan's beginning has five bytes
      if (length > mostBytes || scans > MOST_SCANS) controller.error(new Error('This picture isn’t shown'));
      else controller.enqueue(chunk);
    },
  });
}

/** How many scans of a JPEG begin here: with FF DA, their length in two bytes, and the number of colours. */
function scansIn(file: Bytes) {
  let scans = 0;
  for (let at = file.indexOf(0xda); at >= 0; at = file.indexOf(0xda, at + 1)) {
    const [mark, , high, length = 0, colours = 0] = file.subarray(at - 1, at + 4);
    if (at && mark === 0xff && high === 0 && colours && length === 6 + 2 * colours) scans++;
  }
  return scans;
}

/** Tells the same as `pointsOf`, and reads only the beginning. */
export async function readPoints(file: ReadableStream<Bytes>): Promise<number> {
  const reader = file.getReader();
  const chunks: Bytes[] = [];
  let length = 0;
  let points: number | undefined;
  let isWhole = false;
  while (points === undefined && !isWhole) {
    for (const wanted = 2 * length || 1; length < wanted && !isWhole; ) {
      const { value, done } = await reader.read();
      if (value) chunks.push(value);
      length += value?.length ?? 0;
      isWhole = done;
    }
    points = pointsOf(new DataView(await new Blob(chunks).arrayBuffer()));
  }
  void reader.cancel();
  return points ?? 0;
}

/** Tells the same of a picture that is there as a whole. One with too many scans counts as endless. */
export const pointsIn = (file: Bytes): number =>
  scansIn(file) > MOST_SCANS ? Number.POSITIVE_INFINITY : (pointsOf(new DataView(file.buffer)) ?? 0);

/** Whether a picture that is written as base64 can be a file's preview, which no service worker looks at. */
export function isSmall(base64: string): boolean {
  try {
    const file = Uint8Array.from(atob(base64), (byte) => byte.charCodeAt(0));
    return pointsIn(file) <= MOST_PREVIEW_POINTS;
  } catch {
    return false;
  }
}

/**
 * How many points of a photo take as long as this picture; 0 for other files. Undefined if the given beginning is too
 * short to tell.
 */
export function pointsOf(file: DataView): number | undefined {
  try {
    const kind = textOf(file, 0, 8);
    if (kind.endsWith('PNG\r\n\x1a\n')) return pointsOfPng(file);
    if (kind.startsWith('GIF8')) return whenAnimated(pointsOfGif(file));
    if (kind.startsWith('ÿØ')) return pointsOfJpeg(file);
    if (kind.startsWith('BM')) return pointsOfBmp(file);
    if (kind.startsWith('RIFF')) return pointsOfWebp(file);
    return kind.endsWith('ftyp') ? pointsOfAvif(file) : 0;
  } catch (error) {
    if (error instanceof RangeError) return undefined;
    throw error;
  }
}

/**
 * What an animation counts, and each GIF, whose second frame may come late. Chromium shows those above
 * `MOST_MOVING_POINTS` as a still picture, and each browser those that count `MOST_POINTS`.
 */
function whenAnimated(points: number) {
  if (points > MOST_POINTS) return points;
  const least = points > MOST_MOVING_POINTS ? MOST_SMOOTH_POINTS + 1 : 0;
  return Math.min(MOST_POINTS, Math.max(least, points * ANIMATED));
}

/**
 * An animation says so in some part before the picture itself. If that comes late, Chromium would read what stands before
 * it anew with each bit that arrives.
 */
function pointsOfPng(file: DataView) {
  let at = 8;
  const kind = () => textOf(file, at + 4, at + 8);
  while (!/acTL|IDAT/.test(kind())) at += 12 + file.getUint32(at);
  const size = file.getUint32(16) * file.getUint32(20);
  const points = kind() === 'acTL' ? whenAnimated(size) : size;
  return at > LATE ? Math.max(MOST_SMOOTH_POINTS + 1, points) : points;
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

/** The oldest kind, with a header of 12 bytes, has short numbers. */
function pointsOfBmp(file: DataView) {
  if (file.getUint32(14, LITTLE_ENDIAN) === 12)
    return file.getUint16(18, LITTLE_ENDIAN) * file.getUint16(20, LITTLE_ENDIAN);
  return Math.abs(file.getInt32(18, LITTLE_ENDIAN) * file.getInt32(22, LITTLE_ENDIAN));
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
  if (format === 'VP8X') {
    const points = ((file.getUint32(23, LITTLE_ENDIAN) >>> 8) + 1) * ((file.getUint32(26, LITTLE_ENDIAN) >>> 8) + 1);
    return file.getUint8(20) & 2 ? whenAnimated(points) : points;
  }
  if (format === 'VP8 ')
    return (file.getUint16(26, LITTLE_ENDIAN) & 0x3fff) * (file.getUint16(28, LITTLE_ENDIAN) & 0x3fff);
  const bits = file.getUint32(21, LITTLE_ENDIAN);
  return ((bits & 0x3fff) + 1) * (((bits >>> 14) & 0x3fff) + 1);
}

/**
 * The sizes stand in the box "meta", and those of an animation in "moov". They can be false, so each such picture counts as
 * one that has to be unpacked first. Photos of an iPhone are files of this kind too.
 */
function pointsOfAvif(file: DataView) {
  const kinds = textOf(file, 8, file.getUint32(0));
  const last = kinds.includes('avis') ? 'moov' : 'meta';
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
  return Math.max(MOST_SMOOTH_POINTS + 1, ...points);
}

/** Each byte as a character. Fails with a `RangeError`, as the functions of `DataView` do, if it isn't all there. */
const textOf = (file: DataView, from: number, to: number) =>
  new TextDecoder('latin1').decode(new Uint8Array(file.buffer, file.byteOffset + from, to - from));
