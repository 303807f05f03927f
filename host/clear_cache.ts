import type { IncomingMessage, ServerResponse } from 'node:http';

/** Has the browser forget the pictures and answers that it keeps for the app. Page code can't do it alone. */
export function clearCache({ method }: IncomingMessage, response: ServerResponse) {
  if (method === 'POST') response.writeHead(204, { 'clear-site-data': '"cache"', 'cache-control': 'no-store' }).end();
  else response.writeHead(405, { allow: 'POST' }).end();
}
