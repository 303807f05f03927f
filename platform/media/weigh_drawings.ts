import { Turns } from '@platform/http/turns';

/** How long a page rests for the heaviest drawing. */
const REST_MS = 3000;
/** Ordinary drawings show without a rest. */
const SHORTEST_REST_MS = 100;

/**
 * Lets the service worker ask this page whether drawings of others can be shown. It answers with what to show, and rests
 * in between: a few messages may bring a hundred drawings that would take a second each.
 */
export function weighDrawings() {
  const turns = new Turns(() => 1);
  const { signal } = new AbortController();
  let rest = 0;
  const answer = async (drawing: ArrayBuffer, port?: MessagePort) => {
    const { weighDrawing } = await import('./drawing');
    const start = performance.now();
    const weighed = weighDrawing(new Uint8Array(drawing));
    port?.postMessage(weighed?.text);
    rest += performance.now() - start + (weighed?.share ?? 0) * REST_MS;
    if (rest < SHORTEST_REST_MS) return;
    await new Promise((resolve) => setTimeout(resolve, rest));
    rest = 0;
  };
  navigator.serviceWorker.addEventListener('message', ({ data, ports }: MessageEvent<{ drawing?: ArrayBuffer }>) => {
    const { drawing } = data ?? {};
    if (drawing) void turns.run(signal, () => answer(drawing, ports[0]));
  });
}
