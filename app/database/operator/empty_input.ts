import { logWarning } from '@/utils/log';

/** True for a list with nothing in it, which a handler logs and answers with an empty list. */
export function isEmptyInput(
  list: readonly unknown[] | undefined | null,
  name: string,
  handler: string,
): list is undefined | null | [] {
  if (list?.length) return false;
  logWarning(`An empty or undefined "${name}" array has been passed to the ${handler}`);
  return true;
}
