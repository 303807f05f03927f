/** Has the browser forget every picture that it keeps, of whatever server. Fails without a connection to the host. */
export async function clearImageCache() {
  const response = await fetch('/clear-cache', { method: 'POST' });
  if (!response.ok) throw new Error(`The pictures are still kept: ${response.status}`);
}
