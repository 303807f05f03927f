import { isShared } from '@platform/http/connections';
import { Turns } from '@platform/http/turns';

/** Milliseconds without an answer after which a server counts as hanging. */
const PATIENCE_MS = 4000;

type Ask = (signal: AbortSignal) => Promise<Response>;

/** The turns of a server's pictures, and how many of them haven't been asked for in vain yet. */
interface Queue {
  turns: Turns;
  untried: number;
}

const queues = new Map<string, Queue>();

/**
 * Asks a server for a picture. When it hangs, its pictures come one at a time, and leave the browser's other connections
 * to other servers: Chromium doesn't say when a picture is no longer wanted. Perhaps that picture alone hangs, so it
 * gives way to those that haven't been tried.
 */
export async function askInTurn({ url, signal }: Request, ask: Ask): Promise<Response> {
  if (isShared()) return ask(signal);
  const queue = queueOf(url);
  const { turns } = queue;
  const tryOnce = () => askUntil(() => true, signal, ask);
  queue.untried++;
  let answer = await (turns.running ? turns.run(signal, tryOnce) : tryOnce()).finally(() => queue.untried--);
  while (!answer) answer = await turns.run(signal, () => askUntil(() => queue.untried > 0, signal, ask));
  return answer;
}

/** Gives undefined when there is no answer and `isOver` says so, which is asked every `PATIENCE_MS`. */
async function askUntil(isOver: () => boolean, signal: AbortSignal, ask: Ask): Promise<Response | undefined> {
  const impatience = new AbortController();
  const timer = setInterval(() => isOver() && impatience.abort(), PATIENCE_MS);
  try {
    return await ask(AbortSignal.any([signal, impatience.signal]));
  } catch (error) {
    if (!impatience.signal.aborted) throw error;
    return undefined;
  } finally {
    clearInterval(timer);
  }
}

/** The paths of a server's pictures begin alike: "/relay/https/chat.example.com". */
function queueOf(url: string): Queue {
  const server = new URL(url).pathname.split('/', 4).join('/');
  const queue = queues.get(server) ?? { turns: new Turns(() => 1), untried: 0 };
  queues.set(server, queue);
  return queue;
}
