/** Builds type guards for records from outside, with one check for each field. */
import { isArrayOf, isRecord } from './values';

type Check = (value: unknown) => boolean;

/** Accepts a record if each of the named fields is undefined or passes its check. Null is checked too. */
export function shapeOf<Shape>(checks: Record<keyof Shape, Check>) {
  const fields = Object.entries<Check>(checks);
  return (value: unknown): value is Shape =>
    isRecord(value) && fields.every(([name, check]) => value[name] === undefined || check(value[name]));
}

export const listOf =
  <Entry>(guard: (value: unknown) => value is Entry) =>
  (value: unknown): value is Entry[] =>
    isArrayOf(value, guard);

export const isText = (value: unknown): value is string => typeof value === 'string';

export const isFlag = (value: unknown): value is boolean => typeof value === 'boolean';

export const isNumber = (value: unknown): value is number => typeof value === 'number';
