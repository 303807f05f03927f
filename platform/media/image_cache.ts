/** Has the browser forget every picture that it keeps, of whatever server. */
export async function clearImageCache() {
  await fetch('/clear-cache', { method: 'POST' });
}
