import type { IncomingMessage, ServerResponse } from 'node:http';
import style from './auth/auth.css?raw';
import callbackPage from './auth/callback.html?raw';
import callbackScript from './auth/callback.js?raw';
import startPage from './auth/start.html?raw';
import startScript from './auth/start.js?raw';

const CALLBACK = '/auth/callback';
const HTML = 'text/html; charset=utf-8';
const SCRIPT = 'text/javascript; charset=utf-8';

const FILES: Record<string, { type: string; body: string }> = {
  '/auth/start': { type: HTML, body: startPage },
  '/auth/start.js': { type: SCRIPT, body: startScript },
  [CALLBACK]: { type: HTML, body: callbackPage },
  '/auth/callback.js': { type: SCRIPT, body: callbackScript },
  '/auth/auth.css': { type: 'text/css', body: style },
};

/**
 * The pages that a sign-in on a chat server's own page begins and ends with. They aren't pages of the app, since a
 * second window with the app would take the database from the first. Only `CALLBACK` answers other sites, because the
 * login page leads there.
 */
export function sendAuthPage(
  request: IncomingMessage,
  response: ServerResponse,
  { path, origin }: { path: string; origin: string },
) {
  const { method, headers } = request;
  const file = method === 'GET' ? FILES[path] : undefined;
  const allowed = path === CALLBACK || headers['sec-fetch-site'] === 'same-origin';
  if (!file || !allowed) {
    response.writeHead(file ? 403 : 404).end();
    return;
  }
  response
    .writeHead(200, {
      'content-type': file.type,
      'cache-control': 'no-store',
      'content-security-policy': policy(origin),
      'referrer-policy': 'no-referrer', // the callback's address holds the session
      'x-content-type-options': 'nosniff',
    })
    .end(file.body);
}

const policy = (origin: string) =>
  `default-src 'none'; script-src ${origin}/auth/; style-src ${origin}/auth/; base-uri 'none'; frame-ancestors 'none'`;
