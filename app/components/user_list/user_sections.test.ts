/*
 * Checks how users are grouped into sections and merged with their memberships. Each section is
 * written as one string, so that title, order and the `first` flag are compared together.
 */
import { expect, test } from 'vitest';
import { apiUser } from '@/database/testing/test_records';
import { getIntlShape } from '@/i18n/messages';
import { createProfiles, createProfilesSections } from './user_sections';

/**
 * The second `bob` is a duplicate that must vanish, and `Bea` must share a letter with `bob`
 * despite the capital.
 */
const users = ['bob', 'Bea', 'alice', 'bob'].map((id) => apiUser(id));
/**
 * A star marks the first section, as in `B*: bob Bea`.
 */
const sectionsWith = (...memberships: { user_id: string; scheme_admin?: boolean }[]) =>
  createProfilesSections(getIntlShape('en'), users, memberships).map(
    ({ id, first, data }) => `${id}${first ? '*' : ''}: ${data.map((user) => user.id).join(' ')}`,
  );

test('without memberships, users stand under their first letter, in the order in which they came', () =>
  expect(sectionsWith()).toEqual(['B*: bob Bea', 'A: alice']));

test('with memberships, they stand by role; who has none is only found by a search', () => {
  const [admin, member] = [{ user_id: 'alice', scheme_admin: true }, { user_id: 'bob' }];
  expect(sectionsWith(member, admin)).toEqual(['CHANNEL ADMINS*: alice', 'MEMBERS: bob']);
  // The empty admin section is dropped before `first` is set, so the star moves to the members.
  expect(sectionsWith(member)).toEqual(['MEMBERS*: bob']);
  expect(createProfiles(users, [admin]).map(({ id, scheme_admin }) => [id, scheme_admin])).toEqual([
    ['bob', undefined],
    ['Bea', undefined],
    ['alice', true],
  ]);
});
