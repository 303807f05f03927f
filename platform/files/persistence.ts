/** Asks the browser to keep what the app stores, even when the disk fills up. It decides by itself, or asks the person. */
export async function keepStoredData(): Promise<boolean> {
  return (await globalThis.navigator?.storage?.persist?.()) ?? false;
}
