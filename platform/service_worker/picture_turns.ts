import { isShared } from '@platform/http/connections';
import { Turns } from '@platform/http/turns';

/** Milliseconds without an answer after which a server counts as hanging. */
const PATIENCE_MS = 4000;

type Ask = (signal: AbortSignal) => Promise<Response>;

/** The turns of a server's pictures, and the number of pictures whose first try is still to come or under way. */
interface Queue {
  turns: Turns;
  untried: number;
}

const queues = new Map<string, Queue>();

/**
 * Asks a server for a picture. While the server hangs, its pictures are asked for one at a time, which leaves the
 * browser's other connections to other servers: Chromium doesn't tell when a page no longer wants a picture, so the
 * requests would pile up. Perhaps only this picture hangs, so it gives way to pictures that haven't been tried.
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

/** Waits for the answer. Every `PATIENCE_MS` it calls `isOver`, and gives up with undefined when that returns true. */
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
