export type BrowserLack = 'insecure' | 'old' | 'private';

/** What keeps this browser from running the app at all. Found out later, each would pass for another trouble. */
export async function findBrowserLack(): Promise<BrowserLack | undefined> {
  if (!isSecureContext) return 'insecure';
  if (!AbortSignal.any || !URL.canParse) return 'old'; // the newest things that the app can't do without
  return (await hasFileSystem()) ? undefined : 'private';
}

async function hasFileSystem() {
  try {
    await navigator.storage.getDirectory();
    return true;
  } catch (error) {
    return error instanceof DOMException && error.name === 'QuotaExceededError'; // it has one, but that is full
  }
}
