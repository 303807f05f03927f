/** Lets the service worker ask this page whether drawings of others can be shown. It answers with what to show. */
export function weighDrawings() {
  navigator.serviceWorker.addEventListener(
    'message',
    async ({ data, ports }: MessageEvent<{ drawing?: ArrayBuffer }>) => {
      if (!data?.drawing) return;
      const { weighDrawing } = await import('./drawing');
      ports[0]?.postMessage(weighDrawing(new Uint8Array(data.drawing)));
    },
  );
}
