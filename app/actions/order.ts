/**
 * Applies changes to the same thing in the order in which the server made them. `websocket/events.ts` says what each
 * event is about. The answers to actions' requests arrive beside the events and may be older, so actions store them
 * with `storeAnswer` or `storeLatestAnswer`.
 */

import { Subject as Stream } from 'rxjs';
import { inPostTurn } from './local/post_turn';

/** What an event or an answer is about: a kind of thing, and the id of one of them. */
export type Subject = `${string} ${string}`;

/** Makes subjects. Without an id, a subject stands for all things of its kind. */
export const about = {
  /** The channel with its posts, members and unread counts. */
  channel: (id = ''): Subject => `channel ${id}`,
  /** Channels that the user loses. */
  going: (): Subject => 'going ',
  team: (id = ''): Subject => `team ${id}`,
  thread: (id = ''): Subject => `thread ${id}`,
  user: (id = ''): Subject => `user ${id}`,
  status: (userId = ''): Subject => `status ${userId}`,
  typing: (userId = ''): Subject => `typing ${userId}`,
  categories: (): Subject => 'categories ',
  config: (): Subject => 'config ',
  emoji: (): Subject => 'emoji ',
  groups: (): Subject => 'groups ',
  preferences: (): Subject => 'preferences ',
  roles: (): Subject => 'roles ',
};

/**
 * When events keep arriving during `storeLatestAnswer`, it tries again at once, then after the first pause, and then
 * after pauses that double, in milliseconds.
 */
const PAUSE = { first: 100, longest: 5000 };

/** Resolves at the end of the last work, by server URL and subject. */
const turns = new Map<string, Promise<unknown>>();

interface Group {
  events: unknown[];
  handled: Promise<unknown>;
  /** The turns of these events and of all that they wait for. */
  known: Set<Promise<unknown>>;
}

/** Events that wait to be handled together, by server URL and subject. */
const groups = new Map<string, Group>();
const arrivals = new Stream<{ serverUrl: string; subjects: Subject[]; isOwnChange?: boolean }>();

/** Runs the handler of an event that has just arrived. */
export function inOrderOfEvents<T>(serverUrl: string, subjects: Subject[], handle: () => Promise<T>): Promise<T> {
  arrivals.next({ serverUrl, subjects });
  return inOrder(serverUrl, subjects, handle);
}

/**
 * Call this when the user has changed something: answers that were requested earlier then count as out of date. An
 * event would do the same, but none comes while the websocket is down. Only answers to the user's own changes, of the
 * same thing or of all things of its kind, still count.
 */
export const noteOwnChange = (serverUrl: string, subject: Subject): void =>
  arrivals.next({ serverUrl, subjects: [subject], isOwnChange: true });

/**
 * As `inOrderOfEvents`, for events that can be handled together: an event joins the previous one with the same first
 * subject, as long as that one still waits for its turn and nothing else about the new event's subjects has come in
 * between.
 */
export function inOrderWithAlike<Event>(
  serverUrl: string,
  subjects: [Subject, ...Subject[]],
  { event, handle }: { event: Event; handle: (events: Event[]) => Promise<unknown> },
): Promise<unknown> {
  const keys = keysOf(serverUrl, subjects);
  const [key = ''] = keys;
  const group = groups.get(key);
  const earlier = turnsBefore(keys);
  if (group && earlier.every((turn) => group.known.has(turn))) {
    arrivals.next({ serverUrl, subjects });
    const turn = turns.get(key);
    if (turn) for (const other of keys) turns.set(other, turn);
    group.events.push(event);
    return group.handled;
  }
  const events = [event];
  const handled = inOrderOfEvents(serverUrl, subjects, () => {
    if (groups.get(key)?.events === events) groups.delete(key);
    return handle(events);
  });
  groups.set(key, { events, handled, known: new Set([...earlier, ...turnsBefore(keys)]) });
  return handled;
}

/**
 * Runs work after all earlier events about these subjects, and before all later ones. Later events also wait for the
 * requests of `work`, so use this only where something is joined, left, created or deleted. To avoid a deadlock, only
 * work about a channel may wait for another `inOrder`, which must be about a team. `in_turn.ts` tells for which turns
 * `work` may wait.
 */
export function inOrder<T>(serverUrl: string, subjects: Subject[], work: () => Promise<T>): Promise<T> {
  const keys = keysOf(serverUrl, subjects);
  const result = Promise.all(turnsBefore(keys)).then(work);
  const end = () => {
    for (const [key, other] of turns) if (other === turn) turns.delete(key);
  };
  const turn: Promise<void> = result.then(end, end);
  for (const key of keys) turns.set(key, turn);
  return result;
}

const keysOf = (serverUrl: string, subjects: Subject[]) => subjects.map((subject) => `${serverUrl} ${subject}`);

const turnsBefore = (keys: string[]) =>
  [...turns].flatMap(([key, turn]) => (keys.some((own) => overlap(key, own)) ? turn : []));

const overlap = (one: string, other: string) => one.startsWith(other) || other.startsWith(one);

/** Tells whether an event about the subject has arrived since the work began. */
export type HasHeard = (subject: Subject) => boolean;

export async function whileListening<T>(
  serverUrl: string,
  work: (hasHeard: HasHeard) => Promise<T>,
  { answersTo }: { answersTo?: Subject } = {},
): Promise<T> {
  const heard = new Set<Subject>();
  const subscription = arrivals.subscribe((arrival) => {
    if (arrival.serverUrl !== serverUrl) return;
    const isPart = (subject: Subject) => arrival.isOwnChange && answersTo && subject.startsWith(answersTo);
    for (const subject of arrival.subjects) if (!isPart(subject)) heard.add(subject);
  });
  try {
    return await work((subject) => [...heard].some((other) => overlap(subject, other)));
  } finally {
    subscription.unsubscribe();
  }
}

/**
 * Asks the server for a change and stores its answer. Drops the answer when an event about the same subject has arrived
 * meanwhile: the server also sends this change as an event, in the right order. `store` runs within `inPostTurn`.
 */
export async function storeAnswer<Answer>(
  serverUrl: string,
  subject: Subject,
  { ask, store }: { ask: () => Promise<Answer>; store: (answer: Answer) => Promise<unknown> },
): Promise<Answer> {
  return (await askAndStore(serverUrl, subject, { ask, store, answersTo: subject })).answer;
}

/**
 * Asks the server for the current state and stores it. Asks again until no event about the subject arrives meanwhile.
 */
export const storeLatestAnswer: typeof storeAnswer = async (serverUrl, subject, { ask, store }) => {
  for (let pause = 0; ; pause = Math.min(2 * pause || PAUSE.first, PAUSE.longest)) {
    const { answer, isOvertaken } = await askAndStore(serverUrl, subject, { ask, store });
    if (!isOvertaken) return answer;
    await new Promise((resolve) => setTimeout(resolve, pause));
  }
};

const askAndStore = <Answer>(
  serverUrl: string,
  subject: Subject,
  {
    ask,
    store,
    answersTo,
  }: { ask: () => Promise<Answer>; store: (answer: Answer) => Promise<unknown>; answersTo?: Subject },
) =>
  whileListening(
    serverUrl,
    async (hasHeard) => {
      const answer = await ask();
      return inPostTurn(serverUrl, async () => {
        const isOvertaken = hasHeard(subject);
        if (!isOvertaken) await store(answer);
        return { answer, isOvertaken };
      });
    },
    { answersTo },
  );
