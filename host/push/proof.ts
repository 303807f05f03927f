import type { ClientRequest, IncomingMessage, ServerResponse } from 'node:http';
import { BuildConfig } from '@/constants/build_config';
import { type Relay, relayTarget } from '../relay';
import { ExpectedRefusal, RelayError, reportFailure } from '../relay_error';
import { headersForServer } from '../relay_headers';
import { readObject } from './json';

/** What any session may ask a chat server, and nobody else. */
const QUESTION = /\/api\/v4\/users\/me$/;
const PATIENCE_MS = 10_000;
const MOST_CHARACTERS = 262_144;

/**
 * Asks a chat server whose session it is that a request carries: "/push/proof/https/chat.example.com/api/v4/users/me".
 * Gives undefined if it is nobody's, or if the server can't say so now.
 */
export async function findUser(relay: Relay, response: ServerResponse): Promise<string | undefined> {
  const { req: request } = response;
  const url = relayTarget((request.url ?? '').replace('/push/proof/', '/relay/'));
  if (!url || !QUESTION.test(url.pathname) || !(await relay.isWorthAsking(url, response))) return undefined;
  const headers = {
    ...BuildConfig.CustomRequestHeaders,
    ...headersForServer(request.headers),
    'accept-encoding': 'identity',
    'content-length': 0, // with the length of a body that isn't sent, the server would take somebody's next request for it
    'x-forwarded-for': relay.callerOf(request),
  };
  try {
    const question = relay.request(url, 'GET', { headers });
    const end = (error: Error) => question.destroy(error);
    response.on('close', () => end(new ExpectedRefusal('cancelled', 'The app has left')));
    const patience = setTimeout(end, PATIENCE_MS, new RelayError('timeout', 'The server does not answer', 504));
    const id = await readId(question).finally(() => clearTimeout(patience));
    return id && `${url.origin} ${id}`;
  } catch (error) {
    reportFailure(url, error as Error);
    return undefined;
  }
}

async function readId(question: ClientRequest) {
  const answer = await new Promise<IncomingMessage>((resolve, reject) => {
    const closed = new RelayError('connection', 'The server gave no answer');
    question.on('response', resolve).on('error', reject); // which also stays for errors that come later
    question.on('close', () => reject(closed)).end();
  });
  const user = await readObject(answer, MOST_CHARACTERS);
  const isUser = answer.statusCode === 200 && typeof user === 'object' && typeof user.id === 'string';
  return isUser ? String(user.id) : undefined;
}
