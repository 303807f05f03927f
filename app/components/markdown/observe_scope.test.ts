import { BehaviorSubject } from 'rxjs';
import { expect, onTestFinished, test } from 'vitest';
import { setCurrentTeamId, setCurrentUserId } from '@/database/queries/system';
import { newChannel, newRecord, openTestOperator, save, settle } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import type { MarkdownScope } from './markdown_scope';
import { observeMarkdownScopes, type ScopeTexts } from './observe_scope';

async function watch(first: Record<string, ScopeTexts>) {
  const { database, operator } = await openTestOperator();
  const storeUsers = (...users: ReturnType<typeof apiUser>[]) =>
    operator.handleUsers({ users, prepareRecordsOnly: false });
  await setCurrentUserId(operator, 'me');
  await setCurrentTeamId(operator, 't1');
  await storeUsers(apiUser('a', { username: 'ann' }), apiUser('b', { username: 'annabel' }));
  await save(
    database,
    newRecord(database, 'Team', 't1'),
    newChannel(database, 'c1', { name: 'dev', displayName: 'Development', teamId: 't1' }),
    newChannel(database, 'c2', { name: 'ops', teamId: 't2' }),
    newRecord(database, 'Group', 'g1', { name: 'crew' }),
    newRecord(database, 'GroupMembership', 'g1-me', { groupId: 'g1', userId: 'me' }),
    newRecord(database, 'CustomEmoji', 'e1', { name: 'pelican' }),
    newRecord(database, 'CustomEmoji', 'e2', { name: 'gull' }),
  );
  const wanted = new BehaviorSubject(new Map(Object.entries(first)));
  const emitted: Record<string, MarkdownScope>[] = [];
  const subscription = observeMarkdownScopes(database, wanted).subscribe((scopes) =>
    emitted.push(Object.fromEntries(scopes)),
  );
  onTestFinished(() => subscription.unsubscribe());
  return {
    emitted,
    storeUsers,
    want: (next: Record<string, ScopeTexts>) => wanted.next(new Map(Object.entries(next))),
    newest: async () => settle().then(() => emitted.at(-1) ?? {}),
  };
}

test('a scope holds what its own texts name, and nothing else', async () => {
  const { newest } = await watch({
    one: { texts: ['@Ann. ~dev__ ~ops `@annabel`', '@crew :pelican:'], emojiNames: ['gull'] },
    other: { texts: ['@ann.. is no name', `${'>'.repeat(200)} @ann`] },
  });
  const { one, other } = await newest();
  expect(one).toMatchObject({
    users: new Map([['ann', { id: 'a', username: 'ann', displayName: 'ann' }]]),
    groups: new Map([['crew', { id: 'g1', name: 'crew', hasCurrentUser: true }]]),
    channels: new Map([['dev', { id: 'c1', name: 'dev', displayName: 'Development' }]]),
  });
  expect([...(one?.customEmojis.values() ?? [])]).toEqual(['e1', 'e2']);
  expect(other).toMatchObject({ currentUserId: 'me', users: { size: 0 }, customEmojis: { size: 0 } });
});

test('a scope stays the same object until something in it changes', async () => {
  const texts = { ann: { texts: ['@ann'] }, bob: { texts: ['@bob'] } };
  const { newest, storeUsers, want } = await watch(texts);
  const before = await newest();
  want({ ...texts, added: { texts: ['~dev'] } });
  await storeUsers(apiUser('c', { username: 'bob' }));
  const after = await newest();
  expect(after.ann).toBe(before.ann);
  expect([before.bob?.users.size, after.bob?.users.size]).toEqual([0, 1]);
});

test('a text with a new name waits for the store, and one without doesn’t', async () => {
  const { emitted, newest, want } = await watch({ first: { texts: ['@ann'] } });
  await newest();
  want({ second: { texts: ['again @ann'] } });
  expect(emitted.at(-1)?.second?.users.size).toBe(1);
  want({ third: { texts: ['@annabel'] } });
  await newest();
  expect(emitted.flatMap(({ third }) => third?.users.size ?? [])).toEqual([1]);
});
