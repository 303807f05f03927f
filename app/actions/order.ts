/**
 * Whatever is about one thing takes effect in the order in which the server told it. `websocket/events.ts` says what
 * each event is about; actions come here with their answers, which travel beside the events and may be older.
 */

import { Subject as Stream } from 'rxjs';
import { inPostTurn } from './local/post_turn';

/** A kind of thing, and the id of one of them. */
export type Subject = `${string} ${string}`;

/** Without an id it is about all of that kind. */
export const about = {
  /** With its posts, its members and what is unread there. */
  channel: (id = ''): Subject => `channel ${id}`,
  team: (id = ''): Subject => `team ${id}`,
  thread: (id = ''): Subject => `thread ${id}`,
  user: (id = ''): Subject => `user ${id}`,
  typing: (userId = ''): Subject => `typing ${userId}`,
  categories: (): Subject => 'categories ',
  config: (): Subject => 'config ',
  emoji: (): Subject => 'emoji ',
  groups: (): Subject => 'groups ',
  preferences: (): Subject => 'preferences ',
  roles: (): Subject => 'roles ',
};

/** How much longer each try waits than the one before, in milliseconds, where events keep overtaking the answer. */
const PAUSE = 100;

/** The end of the last work, by server URL and subject. */
const turns = new Map<string, Promise<unknown>>();
const arrivals = new Stream<{ serverUrl: string; subjects: Subject[] }>();

/** For the handler of an event that has just come. */
export function inOrderOfEvents<T>(serverUrl: string, subjects: Subject[], handle: () => Promise<T>): Promise<T> {
  arrivals.next({ serverUrl, subjects });
  return inOrder(serverUrl, subjects, handle);
}

/**
 * After all earlier events about these subjects, and before all later ones. A request within the work holds them up, so
 * that is for things that are coming or going. Only work about a channel may wait for other work, about a team.
 */
export function inOrder<T>(serverUrl: string, subjects: Subject[], work: () => Promise<T>): Promise<T> {
  const keys = subjects.map((subject) => `${serverUrl} ${subject}`);
  const earlier = [...turns].flatMap(([key, turn]) => (keys.some((own) => overlap(key, own)) ? turn : []));
  const result = Promise.all(earlier).then(work);
  const end = () => {
    for (const key of keys) if (turns.get(key) === turn) turns.delete(key);
  };
  const turn: Promise<void> = result.then(end, end);
  for (const key of keys) turns.set(key, turn);
  return result;
}

const overlap = (one: string, other: string) => one.startsWith(other) || other.startsWith(one);

/** Whether an event about the subject has come since the work began. */
export type HasHeard = (subject: Subject) => boolean;

export async function whileListening<T>(serverUrl: string, work: (hasHeard: HasHeard) => Promise<T>): Promise<T> {
  const heard = new Set<Subject>();
  const subscription = arrivals.subscribe((arrival) => {
    if (arrival.serverUrl === serverUrl) for (const subject of arrival.subjects) heard.add(subject);
  });
  try {
    return await work((subject) => [...heard].some((other) => overlap(subject, other)));
  } finally {
    subscription.unsubscribe();
  }
}

/**
 * For a change that this device asks for. The answer is dropped when an event about the same subject has overtaken it:
 * the server tells of this change too, in its place among the others. `store` runs within a post turn.
 */
export async function storeAnswer<Answer>(
  serverUrl: string,
  subject: Subject,
  { ask, store }: { ask: () => Promise<Answer>; store: (answer: Answer) => Promise<unknown> },
): Promise<Answer> {
  return (await askAndStore(serverUrl, subject, { ask, store })).answer;
}

/** For a question of how things stand: it is asked again until no event overtakes the answer. */
export const storeLatestAnswer: typeof storeAnswer = async (serverUrl, subject, { ask, store }) => {
  for (let tries = 0; ; tries++) {
    const { answer, isOvertaken } = await askAndStore(serverUrl, subject, { ask, store });
    if (!isOvertaken) return answer;
    await new Promise((resolve) => setTimeout(resolve, tries * PAUSE));
  }
};

const askAndStore = <Answer>(
  serverUrl: string,
  subject: Subject,
  { ask, store }: { ask: () => Promise<Answer>; store: (answer: Answer) => Promise<unknown> },
) =>
  whileListening(serverUrl, async (hasHeard) => {
    const answer = await ask();
    return inPostTurn(serverUrl, async () => {
      const isOvertaken = hasHeard(subject);
      if (!isOvertaken) await store(answer);
      return { answer, isOvertaken };
    });
  });
