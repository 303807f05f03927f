import { expect, test } from 'vitest';
import {
  filterPreferences,
  getPreferenceAsBool,
  getPreferenceValue,
  getTeammateNameDisplaySetting,
} from './preference';

const preference = (name: string, value: string, category = 'display_settings') => ({ category, name, value });

test('only a missing or empty value gives way to the default', () => {
  const preferences = [preference('a', 'false'), preference('a', 'true'), preference('b', ''), preference('c', 'x')];
  const value = (name: string) => getPreferenceValue(preferences, 'display_settings', { name, defaultValue: 'none' });
  const switched = (name: string) => getPreferenceAsBool(preferences, 'display_settings', { name, defaultValue: true });
  expect(['a', 'b', 'c', 'd'].map(value)).toEqual(['false', 'none', 'x', 'none']);
  expect(['a', 'b', 'c', 'd'].map(switched)).toEqual([false, true, true, true]);
});

test.each([
  ['nickname_full_name', 'true', 'full_name', 'full_name'],
  ['nickname_full_name', 'false', 'full_name', 'nickname_full_name'],
  ['', 'false', 'full_name', 'full_name'],
  ['nickname_full_name', 'true', '', 'username'],
])('names: chosen "%s", locked %s, server "%s" gives %s', (chosen, lock, configured, expected) =>
  expect(getTeammateNameDisplaySetting([preference('name_format', chosen)], lock, configured)).toBe(expected),
);

test('favourites are not kept on the device', () => {
  const kept = preference('a', 'true', 'flagged_post');
  expect(filterPreferences([preference('a', 'true', 'favorite_channel'), kept])).toEqual([kept]);
});
