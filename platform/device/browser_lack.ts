export type BrowserLack = 'insecure' | 'old' | 'private';

/**
 * Why this browser can't run the app: "insecure" is a page without HTTPS, an "old" browser lacks functions, and a
 * "private" window can't store files. Ask at the start, since each would show as a misleading error later.
 */
export async function findBrowserLack(): Promise<BrowserLack | undefined> {
  if (!isSecureContext) return 'insecure';
  if (!AbortSignal.any || !URL.canParse) return 'old'; // the newest functions that the app can't do without
  return (await hasFileSystem()) ? undefined : 'private';
}

async function hasFileSystem() {
  try {
    await navigator.storage.getDirectory();
    return true;
  } catch (error) {
    return error instanceof DOMException && error.name === 'QuotaExceededError'; // the file system is there, but full
  }
}
