/** Width and height of a PNG, GIF, JPEG or WebP picture, from its first bytes; nothing for other files. */
export function pictureSize(bytes: Buffer) {
  if (bytes.length < 30) return undefined;
  const kind = bytes.toString('latin1', 0, 16);
  if (kind.startsWith('\x89PNG')) return { width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) };
  if (kind.startsWith('GIF8')) return { width: bytes.readUInt16LE(6), height: bytes.readUInt16LE(8) };
  if (kind.startsWith('\xff\xd8')) return jpegSize(bytes);
  if (kind.startsWith('RIFF') && kind.includes('WEBPVP8')) return webpSize(bytes);
  return undefined;
}

/** The size is in the first frame header, which may follow any number of other segments. */
function jpegSize(bytes: Buffer) {
  let isOnItsSide = false;
  for (let at = 2; at + 9 < bytes.length; at += 2 + bytes.readUInt16BE(at + 2)) {
    const marker = bytes[at + 1] ?? 0;
    if (marker === 0xe1) isOnItsSide ||= readOrientation(bytes.subarray(at + 4)) > 4;
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (!isFrame) continue;
    const [height, width] = [bytes.readUInt16BE(at + 5), bytes.readUInt16BE(at + 7)];
    return isOnItsSide ? { width: height, height: width } : { width, height };
  }
  return undefined;
}

/** How a camera was held, from 1 to 8; from 5 on, the picture is stored on its side. 0 if the segment doesn't tell. */
function readOrientation(segment: Buffer) {
  if (!segment.toString('latin1', 0, 6).startsWith('Exif')) return 0;
  const tags = segment.subarray(6);
  const isLittleEndian = tags.toString('latin1', 0, 2) === 'II';
  const short = (at: number) => (isLittleEndian ? tags.readUInt16LE(at) : tags.readUInt16BE(at));
  const long = (at: number) => (isLittleEndian ? tags.readUInt32LE(at) : tags.readUInt32BE(at));
  try {
    const start = long(4);
    for (let entry = start + 2; entry < start + 2 + 12 * short(start); entry += 12) {
      if (short(entry) === 0x112) return short(entry + 8);
    }
  } catch {
    // The segment is cut short.
  }
  return 0;
}

function webpSize(bytes: Buffer) {
  const format = bytes.toString('latin1', 12, 16);
  if (format === 'VP8X') return { width: bytes.readUIntLE(24, 3) + 1, height: bytes.readUIntLE(27, 3) + 1 };
  if (format === 'VP8 ') {
    return { width: bytes.readUInt16LE(26) & 0x3fff, height: bytes.readUInt16LE(28) & 0x3fff };
  }
  const bits = bytes.readUInt32LE(21);
  return { width: (bits & 0x3fff) + 1, height: ((bits >>> 14) & 0x3fff) + 1 };
}
