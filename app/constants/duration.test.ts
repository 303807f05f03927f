import { afterEach, expect, test, vi } from 'vitest';
import { isSameDate, isToday, isYesterday, toMilliseconds } from './duration';

afterEach(() => void vi.useRealTimers());

test.each([
  [{}, 0],
  [{ days: 14 }, 1_209_600_000],
  [{ minutes: -120 }, -7_200_000],
  [{ days: 1, hours: 2, minutes: 3, seconds: 4 }, 93_784_000],
])('%j is %i ms', (duration, milliseconds) => expect(toMilliseconds(duration)).toBe(milliseconds));

test.each([
  [new Date(2024, 2, 1, 0, 5), new Date(2024, 1, 29, 23, 55)],
  [new Date(2025, 0, 1, 12), new Date(2024, 11, 31)],
])('on %s, yesterday was %s', (now, yesterday) => {
  vi.useFakeTimers({ now });
  expect(isYesterday(yesterday)).toBe(true);
  expect(isToday(yesterday)).toBe(false);
  expect(isToday(now)).toBe(true);
});

test('the same day of another month or year is another date', () => {
  const date = new Date(2024, 4, 7);
  expect(isSameDate(date, new Date(2024, 5, 7))).toBe(false);
  expect(isSameDate(date, new Date(2023, 4, 7))).toBe(false);
  expect(isSameDate(date, new Date(2024, 4, 7, 23))).toBe(true);
});
