/** Made by the build: one type a line with its extensions. "-" stands before one that belongs to another type. */
declare module 'virtual:mime-types' {
  const table: string;
  export default table;
}

interface FileSystemFileHandle {
  /** In the private file system alone. Takes the place of a file that is there. */
  move(folder: FileSystemDirectoryHandle, name: string): Promise<void>;
  /** In a worker alone. */
  createSyncAccessHandle(): Promise<{ write(bytes: Uint8Array, place: { at: number }): number; close(): void }>;
}
