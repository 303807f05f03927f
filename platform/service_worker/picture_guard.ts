import { isHarmless, isHuge, withinBounds } from '@platform/media/picture_size';

declare const self: ServiceWorkerGlobalScope;

/** How long a page has for the drawings that it is to weigh. A frozen page needs none. */
const PATIENCE_MS = 30_000;
/** Such a file shows sooner if it is looked at as a whole than if it passes bit by bit. */
const SHORT_FILE = 1_000_000;

/** Gives a picture's file as an element may show it, or an error if that would block the page. */
export async function guardPicture(answer: Response, clientId: string): Promise<Response> {
  const type = answer.headers.get('content-type') ?? '';
  if (/multipart/i.test(type)) return Response.error(); // it could bring a drawing after a picture
  if (!answer.body) return answer;
  const isPacked = answer.headers.has('content-encoding');
  const isShort = !isPacked && Number(answer.headers.get('content-length') ?? Number.POSITIVE_INFINITY) < SHORT_FILE;
  if (isShort && !/svg/i.test(type)) {
    const file = new Uint8Array(await answer.arrayBuffer());
    return isHarmless(file) ? new Response(file, answer) : Response.error();
  }
  const file = answer.body.pipeThrough(withinBounds({ isPacked }));
  if (/svg/i.test(type)) return guardDrawing(new Response(file), clientId);
  const [beginning, whole] = file.tee();
  if (!(await isHuge(beginning))) return new Response(whole, answer);
  void whole.cancel();
  return Response.error();
}

/** Only a page can read XML, so it weighs its drawings itself, see `weighDrawings`. */
async function guardDrawing(answer: Response, clientId: string) {
  const [file, page] = await Promise.all([answer.arrayBuffer(), self.clients.get(clientId)]);
  if (!page) return Response.error();
  const weighed = await new Promise<unknown>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = ({ data }) => resolve(data);
    setTimeout(resolve, PATIENCE_MS);
    page.postMessage({ drawing: file }, [port2, file]);
  });
  return typeof weighed === 'string'
    ? new Response(weighed, { headers: { 'content-type': 'image/svg+xml' } })
    : Response.error();
}
