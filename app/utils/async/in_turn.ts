/**
 * The kinds of turns, outermost first: within a turn, work may only wait for one that stands further down. Otherwise two
 * turns may wait for each other, forever. What isn't awaited may take any turn. `tests/stuck_turns.ts` makes a test fail
 * in which a turn doesn't come.
 *
 * Not in this list:
 * - `actions/order.ts`, for events. They stand between `refresh categories` and `team`; which of them may wait for each
 *   other is said at `inOrder`.
 * - `database.write` is innermost: nothing in it may wait for a turn, or for another write.
 * - `database_manager.ts`, for logins and logouts. Like a write, these wait for no turn, but they do wait for writes.
 */
export type TurnName =
  /** Visits to linked messages, which may join a team and leave it again. */
  | 'permalink'
  /** Loading what has changed on a server. */
  | 'sync'
  /** Fetching the categories of a team. */
  | 'refresh categories'
  /** Changing the team on screen. */
  | 'team'
  /** Changing the channel on screen, or opening the threads in its place. */
  | 'switch'
  /** Fetching what is unread in a channel. */
  | 'refresh channel'
  | 'sync threads'
  /** Sending a wish to the server. */
  | 'send wish'
  /** Changing a part of the user's record, which the server only takes whole. */
  | 'user record'
  /** Changing a team's categories, which the server only takes whole. */
  | 'categories'
  /** Giving messages back to their drafts. */
  | 'return messages'
  /** Changing one draft. */
  | 'draft'
  /** The stored wishes. */
  | 'wishes'
  /** Posts, threads and counts of what is unread. Take it by `inPostTurn`. */
  | 'posts'
  /** Fetching the members of direct and group messages. */
  | 'members'
  /** The names of direct and group messages. */
  | 'names'
  /** Counting a channel's members, files and pinned messages. */
  | 'channel stats'
  | 'last viewed'
  | 'video frame';

type Start = <T>(turn: string, before: Promise<unknown>, work: () => Promise<T>) => Promise<T>;

let start: Start = (_, before, work) => before.then(work);

/** @internal Lets tests start the work of turns, and so notice one that doesn't come. */
export const startTurnsBy = (other: Start) => {
  start = other;
};

const turns = new Map<string, Promise<unknown>>();

/**
 * Runs `work` after all earlier work with the same `name` and `about`, whether that succeeded or failed. `about` is
 * mostly a server's URL, often with an id.
 */
export function inTurn<T>(name: TurnName, about: string, work: () => Promise<T>): Promise<T> {
  const key = `${name} ${about}`;
  const result = start(key, turns.get(key) ?? Promise.resolve(), work);
  const turn = result.then(
    () => {},
    () => {},
  );
  turns.set(key, turn);
  void turn.then(() => turns.get(key) === turn && turns.delete(key));
  return result;
}

const next = new Map<string, Promise<unknown>>();

/** Like `inTurn`, but while earlier work waits for its turn, gives the result of that, and drops its own `work`. */
export function inNextTurn<T>(name: TurnName, about: string, work: () => Promise<T>): Promise<T> {
  const key = `${name} ${about}`;
  const waiting = next.get(key) as Promise<T> | undefined;
  if (waiting) return waiting;
  const result = inTurn(name, about, () => {
    next.delete(key);
    return work();
  });
  next.set(key, result);
  return result;
}
