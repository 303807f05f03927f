/** How every script ends that others import. A page or a script that was cut short ends otherwise. */
export const END_OF_SCRIPT = /export\s*\{[^{}]*\}(\s*from\s*["'][^"']+["'])?;?\s*$/;

/** The files that have come whole or are on their way. */
const coming = new Map<string, Promise<void>>();
let hasFailed = false;

/**
 * Loads code once all its files have come whole. The build puts this around every `import()`.
 *
 * A browser never asks again for a script that it can't read, as long as the page is open, and it may keep for weeks
 * what a proxy has sent in place of one. So it only gets to run what is right.
 */
export async function loadWhole<T>(load: () => Promise<T>, files: string[] = []): Promise<T> {
  await Promise.all(files.filter(isDoubtful).map(bring));
  try {
    return await load();
  } catch (error) {
    hasFailed = true;
    coming.clear();
    throw error;
  }
}

/**
 * All is right in the device's own copy of the app, whose page says so (`offline_files.ts`), and in the files that the
 * page itself names, since the app runs. But when something fails, that may be over.
 */
const isDoubtful = (file: string) =>
  hasFailed || !('stored' in document.documentElement.dataset || document.querySelector(`[href="/${file}"]`));

function bring(file: string) {
  const known = coming.get(file);
  if (known) return known;
  const arrival = fetchWhole(`/${file}`);
  coming.set(file, arrival);
  arrival.catch(() => coming.delete(file));
  return arrival;
}

/** Leaves the file in the browser's cache, where `import()` finds it. Fails as if the file couldn't be fetched. */
async function fetchWhole(address: string) {
  for (const cache of ['default', 'reload'] as const) {
    const answer = await fetch(address, { cache });
    if (answer.ok && isWhole(address, await answer.text())) return;
  }
  throw new TypeError(`Something else has come in place of ${address}`);
}

const isWhole = (address: string, text: string) =>
  address.endsWith('.js') ? END_OF_SCRIPT.test(text) : !text.trimStart().startsWith('<');
