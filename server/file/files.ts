/*
 * Takes uploads, keeps them in the store and sends them back. An upload runs through `keep`, which
 * checks the size limit, to `addFile`, which measures pictures and builds the record. The routes
 * for signed-in people find their file with `readableFile`, which checks access, and the public
 * route compares a key in the address instead. Both ways end in `content`, which handles headers
 * and ranges.
 */
import { createHash } from 'node:crypto';
import { canRead, findChannel } from '@server/channel/channel_access';
import { Answer, created, forbidden, invalid, notFound, Refusal } from '@server/http/answer';
import type { Call, OpenCall } from '@server/http/call';
import type { FilePart } from '@server/http/multipart';
import { openRoutes, routes } from '@server/http/router';
import { demand } from '@server/role/roles';
import type { Store, StoredFile } from '@server/store';
import { Permissions } from '@/constants/permissions';
import type { ApiFileUpload } from '@/types/file';
import { pictureSize } from './picture_size';

export const openFileRoutes = openRoutes({
  'GET /files/:file/public': (call) => {
    const file = call.store.files.get(call.part('file'));
    // An unknown file and a wrong key get the same answer, so the response doesn't tell whether
    // the file exists.
    if (!file || call.query.get('h') !== publicKey(call.store, file)) throw notFound('file');
    return content(call, file.content, file);
  },
});

export const fileRoutes = routes({
  'POST /files': (call) => {
    // `||` lets an empty form field fall back to the query. A channel missing from both becomes an
    // empty id.
    const channel = findChannel(call.chat, call.body.text('channel_id') || (call.query.get('channel_id') ?? ''));
    demand(call.chat, call.user.id, { permission: Permissions.UPLOAD_FILE, channel });
    if (!call.files.length) throw invalid('files');
    const stored = call.files.map((part) => keep(call, channel.id, part));
    // Splitting an empty text gives one empty entry, which the filter removes, so a form without
    // ids yields an empty list.
    const client_ids = call.body.text('client_ids').split(',').filter(Boolean);
    return created({ file_infos: stored.map(({ info }) => info), client_ids } satisfies ApiFileUpload);
  },
  'GET /files/:file': (call) => {
    const file = readableFile(call);
    return content(call, file.content, file);
  },
  'GET /files/:file/thumbnail': (call) => picture(call, 'thumbnail'),
  'GET /files/:file/preview': (call) => picture(call, 'content'),
  'GET /files/:file/info': (call) => readableFile(call).info,
  'GET /files/:file/link': (call) => {
    const file = readableFile(call);
    const { config } = call.store;
    const place = { channel: findChannel(call.chat, file.info.channel_id) };
    demand(call.chat, call.user.id, { permission: Permissions.GET_PUBLIC_LINK, ...place });
    // Checked after the permission: people who may not make links get that refusal, whatever the
    // setting says.
    if (config.EnablePublicLink !== 'true') {
      throw new Refusal(403, 'api.file.get_public_link.disabled.app_error', 'Public links have been disabled.');
    }
    return { link: `${config.SiteURL}/api/v4/files/${file.info.id}/public?h=${publicKey(call.store, file)}` };
  },
});

function keep({ store, user }: Call, channelId: string, part: FilePart) {
  // The setting is text and is turned into a number first. A file of exactly the permitted size
  // still passes.
  if (part.content.length > Number(store.config.MaxFileSize)) {
    const message = `Unable to upload ${part.name}: the file is too large.`;
    throw new Refusal(413, 'api.file.upload_file.too_large_detailed.app_error', message);
  }
  return addFile(store, { userId: user.id, channelId, name: part.name, type: part.type, content: part.content });
}

interface NewFile {
  userId: string;
  channelId: string;
  name: string;
  type: string;
  content: Buffer;
  /**
   * Uploads come without one, and `picture` then sends the whole content.
   */
  thumbnail?: Buffer;
  /** A tiny version of the picture, which is part of the file's record. */
  miniPreview?: Buffer;
  /** Makes the record look as if the server couldn't read the picture: without size and preview. */
  isUnmeasured?: boolean;
}

export function addFile(store: Store, given: NewFile) {
  const { userId, channelId, name, type, content, thumbnail, miniPreview } = given;
  // Undefined for content that isn't a known kind of picture, whatever name or type the sender
  // gave it.
  const size = given.isUnmeasured ? undefined : pictureSize(content);
  const now = store.now();
  // `size` is the length in bytes, while the spread adds width, height and the mark for a preview,
  // or nothing if the content wasn't measured. The extension is what follows the last dot, in
  // lower case: `Plan.v2.PNG` gives `png`, and a name without a dot gives an empty text.
  const file: StoredFile = {
    info: {
      id: store.newId(),
      user_id: userId,
      channel_id: channelId,
      post_id: '',
      create_at: now,
      update_at: now,
      delete_at: 0,
      name,
      extension: /\.([^.]+)$/.exec(name)?.[1]?.toLowerCase() ?? '',
      size: content.length,
      mime_type: type,
      ...(size && { ...size, has_preview_image: true }),
      mini_preview: miniPreview?.toString('base64') ?? null,
    },
    content,
    thumbnail,
  };
  store.files.set(file.info.id, file);
  return file;
}

/** The file in the path, for its sender and for everybody who may read its channel. */
function readableFile(call: Call<'file'>) {
  const file = call.store.files.get(call.part('file'));
  if (!file || file.info.delete_at) throw notFound('file');
  const channel = findChannel(call.chat, file.info.channel_id);
  // Senders skip the check of the channel, so they keep access to their own files even where they
  // may no longer read.
  if (file.info.user_id !== call.user.id && !canRead(call.chat, call.user.id, channel)) throw forbidden();
  return file;
}

/** Sends a smaller version of a picture. Uploaded ones have none and are sent whole. */
function picture(call: Call<'file'>, wanted: 'thumbnail' | 'content') {
  const file = readableFile(call);
  // The mark is set just for measured pictures, so a text file has neither thumbnail nor preview.
  if (!file.info.has_preview_image) throw notFound('preview');
  return content(call, file[wanted] ?? file.content, file);
}

/** Answers with the whole file, or with the part that the header "range" asks for. */
function content(call: OpenCall, bytes: Buffer, { info }: StoredFile) {
  // The name is percent-encoded as UTF-8, as a header can't carry quotes or umlauts unchanged: `ä`
  // becomes `%C3%A4`.
  const headers = {
    'accept-ranges': 'bytes',
    'cache-control': 'max-age=86400, private',
    'content-disposition': `inline; filename*=UTF-8''${encodeURIComponent(info.name)}`,
    'content-type': info.mime_type || 'application/octet-stream',
  };
  // Understands a single range. Several ranges, other units or no header at all leave both ends
  // empty, and the whole file is sent with 200.
  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(call.header('range')) ?? [];
  if (!from && !to) return new Answer(200, bytes, headers);
  // Without a start, the number counts from the end: `bytes=-500` of 2000 bytes starts at 1500. If
  // more is wanted than there is, it starts at 0.
  const start = from ? Number(from) : Math.max(bytes.length - Number(to), 0);
  // `bytes=1500-9999` of 2000 bytes ends at 1999, and so does `bytes=1500-`.
  const end = from && to ? Math.min(Number(to), bytes.length - 1) : bytes.length - 1;
  // Reached by a start behind the last byte, and by ranges of an empty file, where `end` is -1.
  if (start > end) return new Answer(416, '', { 'content-range': `bytes */${bytes.length}` });
  const range = `bytes ${start}-${end}/${bytes.length}`;
  // Both ends of a range are included but `subarray` leaves out its end, hence the 1: `bytes=1-3`
  // gives three bytes.
  return new Answer(206, bytes.subarray(start, end + 1), { ...headers, 'content-range': range });
}

/**
 * Computed anew from the configuration and the file's id, so no key is stored. Another
 * `DiagnosticId` makes links that were given out before stop working.
 */
const publicKey = ({ config }: Store, { info }: StoredFile) =>
  createHash('sha256').update(`${config.DiagnosticId}${info.id}`).digest('base64url');
