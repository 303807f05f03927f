import { hasNotArrived, isErrorWithStatusCode } from '@/utils/server/client_error';
import { ensureString, fieldsOf } from '@/utils/values';

/** How long a person waits for what `look` finds, after a failure. In milliseconds. */
const PATIENCE = 5000;

/**
 * Runs `change`, which may be done already, since the answer to this request or to an earlier one can get lost. If
 * `change` fails, `look` asks the server how things stand. What `look` finds is returned in place of the answer; if it
 * finds nothing, or not within `PATIENCE`, the failure is thrown.
 */
export async function orFoundDone<Answer, Found>(
  change: () => Promise<Answer>,
  look: () => Promise<Found | false | undefined>,
): Promise<Answer | Found> {
  try {
    return await change();
  } catch (error) {
    if (hasNotArrived(error)) throw error;
    const tooLate = new Promise<undefined>((giveUp) => setTimeout(giveUp, PATIENCE));
    const found = await Promise.race([look().catch(() => undefined), tooLate]);
    if (!found) throw error;
    return found;
  }
}

export const isNotFound = (error: unknown) => isErrorWithStatusCode(error) && error.status_code === 404;

/** Whether the server has answered that the user may not see something, or that it doesn't exist. */
export const isForbiddenOrNotFound = (error: unknown) =>
  isNotFound(error) || (isErrorWithStatusCode(error) && error.status_code === 403);

/**
 * Whether the server answers a question by saying that the thing doesn't exist. Any other refusal isn't enough, unless
 * `says` accepts it.
 */
export const isMissing = (question: Promise<unknown>, says: (error: unknown) => boolean = isNotFound) =>
  question.then(() => false, says);

/** Whether a record holds the texts that were sent for it. Servers leave out empty ones, and trim the others. */
export const isLike = <T extends object>(record: T, sent: Partial<T>) =>
  Object.entries(sent).every(([key, text]) => textOf(fieldsOf(record)[key]) === textOf(text));

const textOf = (value: unknown) => ensureString(value).trim();
