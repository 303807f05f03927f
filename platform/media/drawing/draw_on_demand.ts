/** Lets the service worker ask this page for drawings of others as they can be shown, since only a page starts workers. */
export function drawOnDemand() {
  navigator.serviceWorker.addEventListener('message', ({ data, ports }: MessageEvent<{ drawing?: ArrayBuffer }>) => {
    const { drawing } = data ?? {};
    const answer = (drawn?: string) => ports[0]?.postMessage(drawn);
    if (drawing) import('./draw').then(({ draw }) => draw(drawing)).then(answer, () => answer());
  });
}
