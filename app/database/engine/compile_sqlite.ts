import { loadPatiently } from '@platform/device/load_patiently';
import sqliteAddress from '@sqlite.org/sqlite-wasm/sqlite3.wasm?url';

/** SQLite's code couldn't be fetched. */
export class MissingCodeError extends Error {}

/** Fetches and compiles SQLite. When the network fails it tries again, and tells so the first time. */
export async function compileSqlite(onDelay: (message: string) => void): Promise<WebAssembly.Module> {
  let isDelayed = false;
  const compile = async () => {
    try {
      return await WebAssembly.compileStreaming(fetch(sqliteAddress));
    } catch (error) {
      if (!isDelayed) onDelay(String(error));
      isDelayed = true;
      throw error;
    }
  };
  return loadPatiently(compile).catch((error) => {
    throw new MissingCodeError(String(error));
  });
}
