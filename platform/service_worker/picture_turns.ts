import { isShared } from '@platform/http/connections';
import { Turns } from '@platform/http/turns';

/** Milliseconds without an answer after which a server counts as hanging. */
const PATIENCE_MS = 4000;

const queues = new Map<string, Turns>();

/**
 * Asks a server for a picture. When it hangs, its pictures come one at a time, and leave the browser's other connections
 * to other servers: Chromium doesn't say when a picture is no longer wanted.
 */
export async function askInTurn({ url, signal }: Request, ask: (signal: AbortSignal) => Promise<Response>) {
  if (isShared()) return ask(signal);
  const queue = queueOf(url);
  const askAlone = () => queue.run(signal, () => ask(signal));
  if (queue.running) return askAlone();

  const impatience = new AbortController();
  const timer = setTimeout(() => impatience.abort(), PATIENCE_MS);
  try {
    return await ask(AbortSignal.any([signal, impatience.signal]));
  } catch (error) {
    if (!impatience.signal.aborted) throw error;
    return await askAlone();
  } finally {
    clearTimeout(timer);
  }
}

/** The paths of a server's pictures begin alike: "/relay/https/chat.example.com". */
function queueOf(url: string) {
  const server = new URL(url).pathname.split('/', 4).join('/');
  const queue = queues.get(server) ?? new Turns(() => 1);
  queues.set(server, queue);
  return queue;
}
