import { Turns } from '@platform/http/turns';
import { MOST_POINTS, MOST_SMOOTH_POINTS, pointsIn, readPoints, withinBounds } from '@platform/media/picture_size';

declare const self: ServiceWorkerGlobalScope;

/** How long a page has for a drawing and those before it. A frozen page needs none. */
const PATIENCE_MS = 60_000;
/** Such a file shows sooner if it is looked at as a whole than if it passes bit by bit. */
const SHORT_FILE = 1_000_000;
/** What a picture that was too large for the page may keep. A long screenshot stays readable. */
const MOST_KEPT_POINTS = 4096 ** 2;

/** One takes hundreds of megabytes while it is unpacked. */
const unpacking = new Turns(() => 1);

/** Gives a picture's file as an element may show it, or an error if that would block the page. */
export async function guardPicture(answer: Response, event: FetchEvent): Promise<Response> {
  const type = answer.headers.get('content-type') ?? '';
  if (/multipart/i.test(type)) return Response.error(); // it could bring a drawing after a picture
  if (!answer.body) return answer;
  const isPacked = answer.headers.has('content-encoding');
  const isShort = !isPacked && Number(answer.headers.get('content-length') ?? Number.POSITIVE_INFINITY) < SHORT_FILE;
  if (isShort && !/svg/i.test(type)) {
    const file = new Uint8Array(await answer.arrayBuffer());
    return guardPoints(new Response(file, answer), pointsIn(file), event);
  }
  const file = answer.body.pipeThrough(withinBounds({ isPacked }));
  if (/svg/i.test(type)) return guardDrawing(new Response(file), event.clientId);
  const [beginning, whole] = file.tee();
  return guardPoints(new Response(whole, answer), await readPoints(beginning), event);
}

function guardPoints(picture: Response, points: number, event: FetchEvent) {
  const isSmooth = 'userAgentData' in navigator ? points <= MOST_SMOOTH_POINTS : points < MOST_POINTS;
  if (isSmooth) return picture;
  if (points <= MOST_POINTS) return shrink(picture, event);
  void picture.body?.cancel();
  return Response.error();
}

/** Unpacks a picture beside the page, and gives one that the page unpacks in no time. */
async function shrink(picture: Response, { clientId, request }: FetchEvent) {
  const file = await picture.blob(); // before its turn, or it would keep a connection from others
  return unpacking.run(request.signal, async () => {
    if (!(await self.clients.get(clientId))) return Response.error(); // the page has gone meanwhile
    const bitmap = await createImageBitmap(file);
    const scale = Math.min(1, Math.sqrt(MOST_KEPT_POINTS / (bitmap.width * bitmap.height)));
    const canvas = new OffscreenCanvas(Math.ceil(bitmap.width * scale), Math.ceil(bitmap.height * scale));
    canvas.getContext('2d')?.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
    bitmap.close();
    const type = (await isOpaque(file)) ? 'image/jpeg' : 'image/png';
    return new Response(await canvas.convertToBlob({ type, quality: 0.8 }));
  });
}

/** A JPEG is made and shown in a quarter of the time. An AVIF picture tells at its beginning whether it is transparent. */
async function isOpaque(file: Blob) {
  if (file.type !== 'image/avif') return file.type === 'image/jpeg';
  return !(await file.slice(0, 10_000).text()).includes('auxiliary:alpha');
}

/** Only a page can start the worker that makes drawings harmless, see `drawOnDemand`. */
async function guardDrawing(answer: Response, clientId: string) {
  const [file, page] = await Promise.all([answer.arrayBuffer(), self.clients.get(clientId)]);
  if (!page) return Response.error();
  const drawing = await new Promise<unknown>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = ({ data }) => resolve(data);
    setTimeout(resolve, PATIENCE_MS);
    page.postMessage({ drawing: file }, [port2, file]);
  });
  return typeof drawing === 'string'
    ? new Response(drawing, { headers: { 'content-type': 'image/svg+xml' } })
    : Response.error();
}
