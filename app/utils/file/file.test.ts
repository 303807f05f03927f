/*
 * Runs the file helpers against a Map that plays the device's disk, so paths, sizes and deletions
 * can be checked without real files. Only the platform's file module is replaced here; the cache,
 * size and naming code is the real one, and its results pass from one helper to the next. The disk
 * is shared by all tests and emptied before each, so a test must enter what it needs first.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { setLogSink } from '@/utils/log';
import {
  extractFileInfo,
  FileFilters,
  filterFileExtensions,
  getAllowedServerMaxFileSize,
  getExtensionFromContentDisposition,
  getExtensionFromMime,
  getFileType,
  getLocalFilePathFromFile,
  isAudio,
  isDocument,
  isGif,
  isImage,
  isVideo,
  lookupMimeType,
} from './file';
import { deleteFileCache, getAllFilesInCachesDirectory } from './file_cache';
import { getFormattedFileSize } from './file_size';

const SERVER = 'https://a.example';
/**
 * Must match what cacheFolderOf builds for SERVER, so the two constants can only change together.
 */
const CACHE = 'file:///cache/aHR0cHM6Ly9hLmV4YW1wbGU=';

/** The sizes of the files on the device, by path. A folder is entered like a file. */
const disk = vi.hoisted(() => new Map<string, number>());
// Vitest moves this call above the imports, which is why disk comes from vi.hoisted: a plain
// constant wouldn't exist yet.
vi.mock('@platform/files/files', () => ({
  cacheDirectory: 'file:///cache/',
  documentDirectory: 'file:///documents/',
  exists: async (path: string) => disk.has(path),
  info: async (path: string) => {
    // Lets a test reach the catch in extractFileInfo by choosing a path with this word.
    if (path.includes('broken')) throw new Error('unreadable');
    return { exists: disk.has(path), size: disk.get(path) ?? 0 };
  },
  // The entry stays with size 0, as an emptied folder still exists. The list of kept paths is
  // ignored.
  empty: async (path: string) => void disk.set(path, 0),
}));

beforeEach(() => {
  disk.clear();
  setLogSink(() => {});
});

test('types and extensions lead to each other', () => {
  const types = ['photo.JPG', 'pdf', 'photo.', 'a.unheard', undefined].map(lookupMimeType);
  const unknown = 'application/octet-stream';
  expect(types).toEqual(['image/jpeg', 'application/pdf', unknown, unknown, unknown]);
  expect([' Image/PNG; a=b', 'text/unheard', '', null].map(getExtensionFromMime)).toEqual([
    'png',
    undefined,
    undefined,
    undefined,
  ]);
});

// The pattern allows no space after "inline;" and takes the letters after the last dot, so "a
// b.x.PNG" gives "png". An extension that has no known type gives null.
test.each([
  ['INLINE;filename="a b.x.PNG"; filename*=…', 'png'],
  ['inline;filename="a.unheard";', null],
  ['inline; filename="a.png";', null],
  ['attachment;filename="a.png";', null],
])('the header %s names the extension %s', (header, extension) =>
  expect(getExtensionFromContentDisposition(header)).toBe(extension),
);

test('files are sorted into kinds', () => {
  // KINDS is searched from the top and the first match wins; an empty or absent extension is in no
  // list and ends as "other".
  const kinds = ['PNG', 'diff', 'patch', 'rtf', 'mpeg', '', undefined].map((extension) => getFileType({ extension }));
  expect(kinds).toEqual(['image', 'code', 'patch', 'text', 'video', 'other', 'other']);
  expect(isGif({ mime_type: 'image/gif; a=b' })).toBe(true);
  // Matroska passes only with the default platform lists, not those for iOS. "video/mp2t" is in
  // neither videoTypes nor typesToAskFor, so canPlay isn't even called.
  const films = ['video/x-matroska', 'video/matroska', 'video/x-m4v', 'video/mp2t', 'audio/mp4'].map((type) =>
    isVideo({ mimeType: type }),
  );
  expect(films).toEqual([true, true, true, false, false]);
  const sounds = ['audio/x-m4a', 'audio/x-opus+ogg', 'audio/x-wav', 'audio/midi', 'video/mp4'].map((type) =>
    isAudio({ mimeType: type }),
  );
  expect(sounds).toEqual([true, true, true, false, false]);
  expect(isDocument({ name: 'a.csv' })).toBe(true);
  expect([{ extension: 'png' }, { name: 'a.png' }, { name: 'a.pdf' }, undefined].map(isImage)).toEqual([
    true,
    true,
    false,
    false,
  ]);
  expect(filterFileExtensions(FileFilters.DOCUMENTS)).toBe('ext:doc ext:docx ext:odt ext:pdf ext:txt ext:rtf');
  expect(filterFileExtensions(FileFilters.ALL)).toBe('');
});

test.each(['webp', 'heic', 'avif'])(
  '%s has the icon of a picture, and the filter for pictures finds it',
  (extension) => {
    expect(getFileType({ extension })).toBe('image');
    expect(filterFileExtensions(FileFilters.IMAGES).split(' ')).toContain(`ext:${extension}`);
  },
);

// A unit is used only above its own size: 1024 is not greater than 1024 and stays in bytes, while
// 1025 / 1024 is rounded down to 1 KB.
test.each([
  [0, '0 B'],
  [1024, '1024 B'],
  [1025, '1 KB'],
  [1_048_576, '1024 KB'],
  [52_428_800, '50 MB'],
  [3 * 1024 ** 4, '3 TB'],
])('%i bytes show as %s', (bytes, text) => expect(getFormattedFileSize(bytes)).toBe(text));

// A limit of "0" parses to a number and is kept; only what gives NaN falls back to the default.
test('a server without a limit allows 50 MB', () =>
  expect([undefined, {}, { MaxFileSize: '0' }].map(getAllowedServerMaxFileSize)).toEqual([52_428_800, 52_428_800, 0]));

// The id loses all but digits and small letters, so "a-B1" becomes "a1". Only the first ".pdf" is
// cut from the name, hence "a.backup.pdf". A name with a slash is dropped whole, which keeps
// "../b" from leading out of the folder.
test.each([
  [{ id: 'abc123', name: 'report.pdf', extension: 'pdf' }, 'report-abc123.pdf'],
  [{ id: 'a-B1', name: 'a.pdf.backup.pdf', extension: 'pdf' }, 'a.backup.pdf-a1.pdf'],
  [{ id: 'a', name: 'notes', mime_type: 'text/unheard' }, 'notes-a'],
  [{ id: 'a', name: 'notes', mimeType: 'image/png' }, 'notes-a.png'],
  [{ id: 'a', name: 'v1.notes', extension: 'x/y' }, 'v1-a.notes'],
  [{ id: 'a', name: '../b', extension: 'txt' }, 'a.txt'],
  [{ id: 'a', name: '' }, 'a'],
])('%j is cached as %s', (file, name) => expect(getLocalFilePathFromFile(SERVER, file)).toBe(`${CACHE}/${name}`));

test('a file without a server, or without name and id, has no place', () => {
  expect(() => getLocalFilePathFromFile('', { id: 'a', name: 'b' })).toThrow('File path could not be set');
  expect(() => getLocalFilePathFromFile(SERVER, { name: 'a/b' })).toThrow('File path could not be set');
});

test('a server’s cache is measured and emptied, never that of all servers', async () => {
  expect(await getAllFilesInCachesDirectory(SERVER)).toEqual({ files: [], totalSize: 0 });
  disk.set(CACHE, 7).set('file:///cache/', 9);
  expect(await getAllFilesInCachesDirectory(SERVER)).toEqual({ files: [{ exists: true, size: 7 }], totalSize: 7 });
  await deleteFileCache(SERVER);
  // An empty folder name would address the parent of all caches, whose size of 9 must survive
  // below.
  await expect(deleteFileCache('')).rejects.toThrow();
  expect(Object.fromEntries(disk)).toEqual({ 'file:///cache/': 9, [CACHE]: 0 });
});

test('picked files get what the picker or the disk knows; unreadable ones are left out', async () => {
  disk.set('file:///a/my%20notes.txt', 3);
  const found = await extractFileInfo([
    null,
    { uri: 'file:///a/my%20notes.txt' },
    { uri: 'file:///a/gone' },
    { uri: 'file:///broken' },
    { uri: 'file:///b', fileName: 'b.png', fileSize: null, type: 'image/x' },
  ]);
  const entry = { progress: 0, loading: true, clientId: expect.any(String) };
  // The picker's entry comes first because its size is given, even as null, so the disk isn't
  // asked. The vanished file has undefined name and size, which toEqual treats as absent.
  expect(found).toEqual([
    { ...entry, localPath: 'file:///b', name: 'b.png', size: 0, mime_type: 'image/x' },
    { ...entry, localPath: 'file:///a/my%20notes.txt', name: 'my notes.txt', size: 3, mime_type: 'text/plain' },
    { ...entry, localPath: 'file:///a/gone', mime_type: 'application/octet-stream' },
  ]);
});
