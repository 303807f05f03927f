/**
 * A table that the build makes: each line is a MIME type with its extensions. "-" stands before an extension that
 * belongs to another type.
 */
declare module 'virtual:mime-types' {
  const table: string;
  export default table;
}

interface FileSystemFileHandle {
  /** Moves a file within the private file system, and replaces a file that is there. */
  move(folder: FileSystemDirectoryHandle, name: string): Promise<void>;
  /** Exists only in workers. */
  createSyncAccessHandle(): Promise<{ write(bytes: Uint8Array, place: { at: number }): number; close(): void }>;
}
