import { exists, info } from '@platform/files/files';
import { extensionsOf, lookupType } from '@platform/files/mime';
import { nameOf } from '@platform/files/stored_path';
import { canPlay } from '@platform/media/can_play';
import { Platform } from '@platform/react_native/platform';
import type { IntlShape } from 'react-intl';
import { Files } from '@/constants/files';
import { DEFAULT_SERVER_MAX_FILE_SIZE } from '@/constants/post_draft';
import { generateId } from '@/utils/identifier';
import { logError } from '@/utils/log';
import { cacheFolderOf } from './file_cache';
import { getFormattedFileSize } from './file_size';

/** A file's record, either the server's (with `mime_type`) or the stored one (with `mimeType`). */
interface AnyFile {
  id?: string;
  name?: string;
  extension?: string | null;
  mime_type?: string;
  mimeType?: string;
  has_preview_image?: boolean;
}

/** A file from a picker. Pickers for photos and videos give its size and name, others only its address. */
interface PickedFile {
  uri?: string;
  type?: string | null;
  fileName?: string | null;
  fileSize?: number | null;
}

/** A picked file that is being added to a draft. If it has vanished from the device, it has neither size nor name. */
export interface ExtractedFileInfo {
  clientId: string;
  localPath: string;
  loading: boolean;
  progress: number;
  mime_type: string;
  name?: string;
  size?: number;
}

const ANY_TYPE = 'application/octet-stream';

/** The type for the extension of a file name. A name without a dot is taken for the extension itself. */
export const lookupMimeType = (name?: string | null) => (name ? lookupType(name) : undefined) ?? ANY_TYPE;

/** The usual extension of a type. The type's parameters, such as a character set, are ignored. */
export function getExtensionFromMime(mimeType?: string | null): string | undefined {
  const [type] = mimeType?.trimStart().toLowerCase().split(/[;\s]/) ?? [];
  return type ? extensionsOf(type)[0] : undefined;
}

/** The extension of the file that a header such as `inline;filename="a.png";` names; null if it is unknown. @public */
export function getExtensionFromContentDisposition(header: string): string | null {
  const extension = /inline;filename=".*\.([a-z]+)";/i.exec(header)?.[1]?.toLowerCase();
  return extension && lookupType(extension) ? extension : null;
}

/** `IMAGE_TYPES` also tells which links are pictures, and lacks newer formats. */
const PICTURE_EXTENSIONS = [...Files.IMAGE_TYPES, 'webp', 'heic', 'avif'];

/** Kinds of files with their extensions. An extension that is in several lists has the first kind. */
const KINDS = [
  ['image', PICTURE_EXTENSIONS],
  ['code', Files.CODE_TYPES],
  ['pdf', Files.PDF_TYPES],
  ['video', Files.VIDEO_TYPES],
  ['audio', Files.AUDIO_TYPES],
  ['spreadsheet', Files.SPREADSHEET_TYPES],
  ['text', Files.TEXT_TYPES],
  ['word', Files.WORD_TYPES],
  ['presentation', Files.PRESENTATION_TYPES],
  ['patch', Files.PATCH_TYPES],
  ['zip', Files.ZIP_TYPES],
] as const;
export type FileKind = (typeof KINDS)[number][0] | 'other';

export function getFileType(file?: AnyFile | null): FileKind {
  const extension = file?.extension?.toLowerCase() ?? '';
  return KINDS.find(([, extensions]) => extensions.includes(extension))?.[0] ?? 'other';
}

const OFFICE = 'application/vnd.openxmlformats-officedocument';
export const GENERAL_SUPPORTED_DOCS_FORMAT = [
  'application/json',
  'application/msword',
  'application/pdf',
  'application/rtf',
  'application/vnd.ms-excel',
  'application/vnd.ms-powerpoint',
  `${OFFICE}.wordprocessingml.document`,
  `${OFFICE}.presentationml.presentation`,
  `${OFFICE}.spreadsheetml.sheet`,
  'application/x-x509-ca-cert',
  'application/xml',
  'text/csv',
  'text/plain',
];
const APPLE_DOCS_FORMAT = ['pages', 'numbers', 'keynote'].map((name) => `application/vnd.apple.${name}`);

const documentTypes = new Set(
  Platform.select({
    ios: [...GENERAL_SUPPORTED_DOCS_FORMAT, ...APPLE_DOCS_FORMAT],
    default: GENERAL_SUPPORTED_DOCS_FORMAT,
  }),
);

const videoTypes = new Set(
  Platform.select({
    ios: ['video/mp4', 'video/quicktime'],
    default: ['video/3gpp', 'video/x-matroska', 'video/mp4', 'video/webm', 'video/quicktime'],
  }),
);
const audioTypes = new Set(
  Platform.select({
    ios: ['audio/mp4', 'audio/mpeg', 'audio/wav', 'audio/x-aiff'],
    default: ['audio/mp4', 'audio/mpeg', 'audio/ogg', 'audio/wav', 'audio/webm', 'audio/3gpp'],
  }),
);
/** Pictures that browsers here can draw. */
const pictureTypes = Platform.select({
  ios: /^image\/(a?png|avif|bmp|gif|hei[cf]|jpe?g|svg\+xml|tiff|vnd\.microsoft\.icon|webp|x-icon|x-ms-bmp)$/,
  default: /^image\/(a?png|avif|bmp|gif|jpe?g|svg\+xml|vnd\.microsoft\.icon|webp|x-icon|x-ms-bmp)$/,
});
/** Formats that only some browsers play. No other is asked for: a file of TypeScript counts as a film by its name. */
const typesToAskFor = new Set([
  'video/3gpp',
  'video/ogg',
  'video/webm',
  'audio/aac',
  'audio/flac',
  'audio/ogg',
  'audio/webm',
]);
/** Other names for the same formats, as browsers and servers call them. */
const SAME_FORMAT: Readonly<Record<string, string>> = {
  'audio/aiff': 'audio/x-aiff',
  'audio/m4a': 'audio/mp4',
  'audio/mp3': 'audio/mpeg',
  'audio/opus': 'audio/ogg',
  'audio/vnd.wave': 'audio/wav',
  'audio/wave': 'audio/wav',
  'audio/x-aac': 'audio/aac',
  'audio/x-flac': 'audio/flac',
  'audio/x-m4a': 'audio/mp4',
  'audio/x-opus+ogg': 'audio/ogg',
  'audio/x-wav': 'audio/wav',
  'video/matroska': 'video/x-matroska',
  'video/x-m4v': 'video/mp4',
};

export const isGif = (file?: AnyFile | null) => typeOf(file) === 'image/gif';
export const isSvg = (file?: AnyFile | null) => typeOf(file) === 'image/svg+xml';
export const isDocument = (file?: AnyFile | null) => documentTypes.has(typeOf(file));
/** Whether it is a film that this device plays. */
export const isVideo = (file?: AnyFile | null) => isPlayable('video/', videoTypes, file);
/** Whether it is a sound that this device plays. */
export const isAudio = (file?: AnyFile | null) => isPlayable('audio/', audioTypes, file);

function isPlayable(kind: string, types: ReadonlySet<string>, file?: AnyFile | null) {
  const type = typeOf(file);
  const format = SAME_FORMAT[type] ?? type;
  return types.has(format) || (format.startsWith(kind) && typesToAskFor.has(format) && canPlay(format));
}

export function isImage(file?: AnyFile | null) {
  if (!file) return false;
  const type = statedType(file) || lookupMimeType(file.extension || file.name);
  return isGif(file) || type.startsWith('image/');
}

/**
 * Whether it is a picture in a format that browsers here can't draw, and that has no preview. It may show all the same,
 * since its type may be wrong.
 */
export const isForeignPicture = (file: AnyFile) =>
  isImage(file) && !file.has_preview_image && !pictureTypes.test(typeOf(file));

const statedType = (file: AnyFile) => file.mime_type ?? file.mimeType ?? '';

function typeOf(file?: AnyFile | null) {
  const [type = ''] = file ? statedType(file).split(';') : [];
  return type || (file?.name ? lookupMimeType(file.name) : '');
}

export const FileFilters = {
  ALL: 'ALL',
  DOCUMENTS: 'DOCUMENTS',
  SPREADSHEETS: 'SPREADSHEETS',
  PRESENTATIONS: 'PRESENTATIONS',
  CODE: 'CODE',
  IMAGES: 'IMAGES',
  AUDIO: 'AUDIO',
  VIDEOS: 'VIDEOS',
} as const;
export type FileFilter = keyof typeof FileFilters;

const EXTENSIONS_OF_FILTER: Readonly<Record<FileFilter, readonly string[]>> = {
  ALL: [],
  DOCUMENTS: Files.DOCUMENT_TYPES,
  SPREADSHEETS: Files.SPREADSHEET_TYPES,
  PRESENTATIONS: Files.PRESENTATION_TYPES,
  CODE: Files.CODE_TYPES,
  IMAGES: PICTURE_EXTENSIONS,
  AUDIO: Files.AUDIO_TYPES,
  VIDEOS: Files.VIDEO_TYPES,
};

/** The terms that limit a file search to one kind of files: "ext:doc ext:docx …". */
export const filterFileExtensions = (filter: FileFilter) =>
  (EXTENSIONS_OF_FILTER[filter] ?? []).map((extension) => `ext:${extension}`).join(' ');

/** The greatest size of an upload, in bytes. */
export function getAllowedServerMaxFileSize(config?: { MaxFileSize?: string }) {
  const size = Number.parseInt(config?.MaxFileSize ?? '', 10);
  return Number.isNaN(size) ? DEFAULT_SERVER_MAX_FILE_SIZE : size;
}

export const fileSizeWarning = (intl: IntlShape, max: number) =>
  intl.formatMessage(
    { id: 'file_upload.fileAbove', defaultMessage: 'Files must be less than {max}' },
    { max: getFormattedFileSize(max) },
  );

export const fileMaxWarning = (intl: IntlShape, count: number) =>
  intl.formatMessage(
    { id: 'mobile.file_upload.max_warning', defaultMessage: 'Uploads limited to {count} files maximum.' },
    { count },
  );

export const uploadDisabledWarning = (intl: IntlShape) =>
  intl.formatMessage({
    id: 'mobile.file_upload.disabled2',
    defaultMessage: 'File uploads from mobile are disabled.',
  });

/** The path under which the device keeps a downloaded file: ".../report-abc123.pdf". */
export function getLocalFilePathFromFile(serverUrl: string, file: AnyFile) {
  if (!serverUrl || !(file.id || isPlainName(file.name))) throw new Error('File path could not be set');
  const id = (file.id ?? '').replace(/[^0-9a-z]/g, '');
  const { name, extension } = isPlainName(file.name)
    ? splitName(file, file.name)
    : { name: '', extension: ownExtension(file) };
  return `${cacheFolderOf(serverUrl)}/${name && `${name}-`}${id}${extension && `.${extension}`}`;
}

const isPlainName = (name?: string): name is string => Boolean(name) && !name?.includes('/');

const ownExtension = ({ extension }: AnyFile) => (extension && !extension.includes('/') ? extension : '');

function splitName(file: AnyFile, fullName: string) {
  const extension = ownExtension(file) || getExtensionFromMime(statedType(file));
  if (extension && fullName.includes(`.${extension}`))
    return { name: fullName.replace(`.${extension}`, ''), extension };
  const dot = fullName.lastIndexOf('.');
  return dot < 0
    ? { name: fullName, extension: extension ?? '' }
    : { name: fullName.slice(0, dot), extension: fullName.slice(dot + 1) };
}

export async function fileExists(path: string) {
  try {
    return await exists(path);
  } catch {
    return false;
  }
}

/** Reads name, size and type of picked files. Files that can't be read are left out, and the order may change. */
export async function extractFileInfo(files: readonly (PickedFile | null | undefined)[]) {
  const ready: ExtractedFileInfo[] = [];
  const extract = async (file?: PickedFile | null) => {
    if (!file?.uri) return logError('extractFileInfo no file or url');
    const { name, size } = await nameAndSize(file, file.uri);
    const mime_type = file.type || lookupMimeType(name);
    ready.push({ progress: 0, localPath: file.uri, clientId: generateId(), loading: true, name, size, mime_type });
  };
  await Promise.all(files.map((file) => extract(file).catch((error) => logError('extractFileInfo', error))));
  return ready;
}

async function nameAndSize({ fileName, fileSize }: PickedFile, uri: string) {
  if (fileSize !== undefined) return { name: fileName ?? '', size: fileSize ?? 0 };
  const found = await info(uri);
  return found.exists ? { name: nameOf(uri), size: found.size } : {};
}

export const pathWithPrefix = (prefix: string, path: string) => (path.startsWith(prefix) ? path : prefix + path);
