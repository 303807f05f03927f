/*
 * Checks the order of teams and the choice of the one to open first.
 */
import { expect, test } from 'vitest';
import { selectDefaultTeam, sortTeamsByUserPreference } from './team';

/**
 * The ids run in the order of the display names, so "abcd" means sorted by name.
 */
const team = (id: string, displayName: string) => ({ id, name: `name-${id}`, displayName });
const teams = [team('d', 'Zulu'), team('c', 'Room 10'), team('b', 'room 2'), team('a', 'Älpha')];
const ids = (order?: string) =>
  sortTeamsByUserPreference([...teams, null], 'en', order)
    .map(({ id }) => id)
    .join('');

test('the user’s order comes first, then names, numbers by their value', () => {
  expect(ids()).toBe('abcd');
  // Empty entries and the unknown "x" are passed over; "a" and "c" follow by name.
  expect(ids(',d,,x,b,')).toBe('dbac');
});

test('the primary team is opened before any other', () => {
  expect(selectDefaultTeam(teams, { locale: 'en', teamsOrder: 'd', primaryTeamName: 'NAME-C' })?.id).toBe('c');
  expect(selectDefaultTeam(teams, { locale: 'en', teamsOrder: 'd', primaryTeamName: 'gone' })?.id).toBe('d');
  expect(selectDefaultTeam([], { locale: 'en' })).toBeUndefined();
});
