// Writes a blob into an existing file. Answers with null when that is done, else with the error.
import { findEntry, isFile } from './entries';

const PIECE = 4 * 1_048_576;

addEventListener('message', ({ data }: MessageEvent<{ names: string[]; blob: Blob }>) => {
  fill(data.names, data.blob).then(() => postMessage(null), postMessage);
});

async function fill(names: string[], blob: Blob) {
  const file = await findEntry(names);
  if (!isFile(file)) throw new Error('There is no file to fill');
  const handle = await file.createSyncAccessHandle();
  try {
    for (let at = 0; at < blob.size; at += PIECE) {
      handle.write(new Uint8Array(await blob.slice(at, at + PIECE).arrayBuffer()), { at });
    }
  } finally {
    handle.close();
  }
}
