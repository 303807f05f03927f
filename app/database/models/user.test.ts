/*
 * Checks what words mention a user or highlight a message, and when a prepared status reaches the
 * database. The word lists are computed from unsaved records, so those cases don't touch the
 * table; the last test alone saves the user.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { Database } from '@/database/objects/database';
import { newRecord, openTestDatabase, save } from '@/database/testing/test_database';
import type { UserNotifyProps } from '@/types/user';
import type { MentionKey, UserModel } from './user';

let database: Database;
beforeAll(async () => {
  database = await openTestDatabase();
});
afterAll(() => database.delete());

/**
 * Reads `database` when called, so call it inside a test, once `beforeAll` has opened the
 * database.
 */
const ann = (notifyProps?: UserNotifyProps, firstName = 'Ann') =>
  newRecord<UserModel>(database, 'User', { id: 'u1', username: 'ann', firstName, notifyProps });

/** Case-sensitive keys are marked with "!". */
const texts = (keys: MentionKey[]) => keys.map(({ key, caseSensitive }) => (caseSensitive ? `${key}!` : key));

/**
 * Switches on all three sources of keys, besides the user name, which needs no setting.
 */
const everything = { mention_keys: 'deploy,Release', first_name: 'true', channel: 'true' };

describe('a user is mentioned by', () => {
  test.each<[string, UserNotifyProps | undefined, string[]]>([
    ['nothing without settings', undefined, []],
    ['the user name alone by default', {}, ['@ann']],
    ['all that is set', everything, ['deploy', 'Release', 'Ann!', '@channel', '@all', '@here', '@ann']],
    ['custom keys as typed', { mention_keys: ' deploy,,x,@Ann' }, [' deploy', '', 'x', '@Ann', '@ann']],
    ['the user name once', { mention_keys: '@ann,x' }, ['@ann', 'x']],
    ['nothing that is only almost switched on', { first_name: 'True', channel: '1' }, ['@ann']],
  ])('%s', (_, notifyProps, keys) => expect(texts(ann(notifyProps).mentionKeys)).toEqual(keys));

  // Without the check for an empty name, the setting would add an empty key.
  test('no empty first name', () => expect(texts(ann({ first_name: 'true' }, '').mentionKeys)).toEqual(['@ann']));

  test('fewer keys when those of a whole channel are left out', () => {
    expect(texts(ann(everything).userMentionKeys)).toEqual(['deploy', 'Release', 'Ann!', '@ann']);
    expect(texts(ann({ mention_keys: '@here' }).userMentionKeys)).toEqual(['@ann']);
  });
});

// The second case splits into four pieces. Trimmed, they are "alpha", "", "beta" and "", and the
// empty ones are dropped.
test.each([
  [undefined, []],
  [' alpha , ,beta,', ['alpha', 'beta']],
  [' ,,', []],
])('highlight keys %j give %j', (highlight_keys, keys) =>
  expect(texts(ann({ highlight_keys }).highlightKeys)).toEqual(keys),
);

test('a prepared status waits for the batch that brings the user', async () => {
  const user = ann();
  await save(database, user);
  user.prepareStatus('away');
  // Asks the table directly, since the record itself may already show the prepared status.
  const stored = () => database.select('select status from User');
  expect(await stored()).toEqual([{ status: '' }]);
  await save(database, user);
  expect(await stored()).toEqual([{ status: 'away' }]);
});
