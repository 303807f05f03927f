import { findEntry, isFile } from '@platform/files/entries';
import { FILES_ADDRESS } from '@platform/files/stored_path';

/** Answers with a local file, or with the part of it that a player asks for. */
export async function answerWithFile(request: Request) {
  const path = new URL(request.url).pathname.slice(FILES_ADDRESS.length);
  const entry = await findEntry(path.split('/').map(decodeURIComponent));
  if (!isFile(entry)) return new Response(null, { status: 404 });
  const file = await entry.getFile();
  const headers = {
    'accept-ranges': 'bytes',
    'cache-control': 'no-store',
    'content-security-policy': "sandbox; default-src 'none'",
    'content-type': file.type,
    'x-content-type-options': 'nosniff',
  };
  const range = rangeIn(request.headers.get('range'), file.size);
  if (!range) return new Response(file, { headers: { ...headers, 'content-length': String(file.size) } });
  const { from, to } = range;
  if (from >= to) return new Response(null, { status: 416, headers: { 'content-range': `bytes */${file.size}` } });
  return new Response(file.slice(from, to), {
    status: 206,
    headers: {
      ...headers,
      'content-length': String(to - from),
      'content-range': `bytes ${from}-${to - 1}/${file.size}`,
    },
  });
}

/** Reads "bytes=5-", "bytes=5-9", or "bytes=-5" for the last five bytes. `to` is the first byte after the part. */
function rangeIn(header: string | null, size: number) {
  const [, first = '', last = ''] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (!first && !last) return undefined;
  if (!first) return { from: Math.max(size - Number(last), 0), to: size };
  return { from: Number(first), to: last ? Math.min(Number(last) + 1, size) : size };
}
