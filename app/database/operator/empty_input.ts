import { logWarning } from '@/utils/log';

/** Tells whether a handler was given nothing, and logs that. The handler then returns an empty list. */
export function isEmptyInput(
  list: readonly unknown[] | undefined | null,
  name: string,
  handler: string,
): list is undefined | null | [] {
  if (list?.length) return false;
  logWarning(`An empty or undefined "${name}" array has been passed to the ${handler}`);
  return true;
}
