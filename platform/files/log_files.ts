/** What the app logs, in two files of a megabyte: when the newer one is full, it takes the place of the older. */
import { documentDirectory, empty, exists, move, read, remove, write } from './files';

const FULL = 1_048_576;
const GATHER_MS = 5000;

const folder = `${documentDirectory}logs/`;
const newer = `${folder}newer.log`;
const older = `${folder}older.log`;

let waiting = '';
let timer: ReturnType<typeof setTimeout> | undefined;
let storing = Promise.resolve();
let tidied: Promise<void> | undefined;

/** Adds a line to the log. It is stored after `GATHER_MS`, together with those that follow. */
export function writeLog(line: string) {
  if (!globalThis.navigator?.storage) return; // Node has no such storage
  waiting += `${line}\n`;
  timer ??= setTimeout(storeLog, GATHER_MS);
}

/** The files that there are, the newer one first, with all that was logged until now. */
export async function getLogPaths() {
  await storeLog();
  const found = await Promise.all([newer, older].map(exists));
  return [newer, older].filter((_, index) => found[index]);
}

/** Stores the waiting lines now, for a page that may end before the timer does it. Never fails. */
export function storeLog() {
  clearTimeout(timer);
  timer = undefined;
  storing = storing.then(append).catch(() => {}); // when the disk is full, only log lines are lost
  return storing;
}

export async function deleteLogs() {
  waiting = '';
  const deleted = storing.then(() => Promise.all([newer, older].map(remove)));
  storing = deleted.then(
    () => {},
    () => {},
  );
  await deleted;
}

async function append() {
  if (!waiting) return;
  const added = new Blob([waiting]);
  waiting = '';
  // A page that ended while it stored its log has left an unfinished file behind. If that page is only frozen, it still
  // holds the file, which then can't be deleted.
  tidied ??= empty(folder, [newer, older]).catch(() => {});
  await tidied;
  const stored = (await exists(newer)) ? await read(newer) : new Blob();
  const full = stored.size + added.size > FULL;
  if (full) await move(newer, older);
  await write(newer, full ? added : new Blob([stored, added]));
}
