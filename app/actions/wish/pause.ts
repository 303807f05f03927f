/**
 * After a server error, the open wishes wait for a while before they are sent again. No wish holds its turn during this
 * pause, so that a new choice can be sent at once.
 */

import { toMilliseconds } from '@/constants/duration';
import type { Database } from '@/database/objects/database';
import { fieldsOf } from '@/utils/values';

/** The first pause, and the longest one. Each is twice as long as the one before, in milliseconds. */
const PAUSE = { first: toMilliseconds({ seconds: 1 }), longest: toMilliseconds({ seconds: 30 }) };
/** The longest pause that a server gets if it names one itself, in milliseconds. */
const LONGEST_WISH = toMilliseconds({ minutes: 5 });

interface Pause {
  /** In milliseconds, without regard to what the server has asked for. */
  length: number;
  timer?: ReturnType<typeof setTimeout>;
  /** Whether the server has named the pause. */
  isDemanded: boolean;
}

/** By the database of the server. */
const pauses = new WeakMap<Database, Pause>();

/**
 * Runs `work` after a pause. Does nothing while an earlier pause is running, unless the error names its own: that one
 * then replaces the earlier pause and its work.
 */
export function afterPause(database: Database, error: unknown, work: () => void): void {
  const { retry_after } = fieldsOf(error);
  const demanded = typeof retry_after === 'number' ? retry_after : undefined;
  const last = pauses.get(database);
  if (last?.timer && !demanded) return;
  clearTimeout(last?.timer);
  const length = last ? Math.min(2 * last.length, PAUSE.longest) : PAUSE.first;
  const pause: Pause = { length, isDemanded: demanded !== undefined };
  const end = () => {
    pause.timer = undefined;
    pause.isDemanded = false;
    work();
  };
  pause.timer = setTimeout(end, demanded ? Math.min(Math.max(demanded, PAUSE.first), LONGEST_WISH) : length);
  pauses.set(database, pause);
}

/** Whether the server has said that it doesn't want to be asked yet. */
export const isPauseDemanded = (database: Database): boolean => pauses.get(database)?.isDemanded ?? false;

/** Ends the pause without running its work, and lets the next one be short again. */
export function forgetPause(database: Database): void {
  clearTimeout(pauses.get(database)?.timer);
  pauses.delete(database);
}
