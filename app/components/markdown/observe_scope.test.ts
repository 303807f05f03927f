import { expect, onTestFinished, test } from 'vitest';
import { setCurrentTeamId, setCurrentUserId } from '@/database/operator/system_values';
import { newChannel, newRecord, openTestOperator, save, settle } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import type { MarkdownScope } from './markdown_scope';
import { observeMarkdownScope } from './observe_scope';

async function watch(texts: string[]) {
  const { database, operator } = await openTestOperator();
  const storeUsers = (...users: ReturnType<typeof apiUser>[]) =>
    operator.handleUsers({ users, prepareRecordsOnly: false });
  await setCurrentUserId(operator, 'me');
  await setCurrentTeamId(operator, 't1');
  await storeUsers(apiUser('a', { username: 'ann' }), apiUser('b', { username: 'annabel' }));
  await save(
    database,
    newRecord(database, 'Team', { id: 't1' }),
    newChannel(database, 'c1', { name: 'dev', displayName: 'Development', teamId: 't1' }),
    newChannel(database, 'c2', { name: 'ops', teamId: 't2' }),
    newRecord(database, 'Group', { id: 'g1', name: 'crew' }),
    newRecord(database, 'GroupMembership', { id: 'g1-me', groupId: 'g1', userId: 'me' }),
    newRecord(database, 'CustomEmoji', { id: 'e1', name: 'pelican' }),
    newRecord(database, 'CustomEmoji', { id: 'e2', name: 'gull' }),
  );
  const emitted: MarkdownScope[] = [];
  const subscription = observeMarkdownScope(database, texts).subscribe((scope) => emitted.push(scope));
  onTestFinished(() => subscription.unsubscribe());
  await expect.poll(() => emitted.length).toBe(1);
  return { emitted, storeUsers };
}

test('a scope holds what its own texts name, and nothing else', async () => {
  const { emitted } = await watch(['@Ann. ~dev__ ~ops `@annabel`', '@crew :pelican:']);
  expect(emitted[0]).toMatchObject({
    users: new Map([['ann', { id: 'a', username: 'ann', displayName: 'ann' }]]),
    groups: new Map([['crew', { id: 'g1', name: 'crew', hasCurrentUser: true }]]),
    channels: new Map([['dev', { id: 'c1', name: 'dev', displayName: 'Development' }]]),
    customEmojis: new Map([['pelican', 'e1']]),
  });
  const other = await watch(['@ann.. is no name', `${'>'.repeat(200)} @ann`]);
  expect(other.emitted[0]).toMatchObject({ currentUserId: 'me', users: { size: 0 }, customEmojis: { size: 0 } });
});

test('a scope stays the same object until something in it changes', async () => {
  const { emitted, storeUsers } = await watch(['@ann and @bob']);
  await storeUsers(apiUser('a', { username: 'ann', position: 'Skipper', update_at: 2 }));
  await settle();
  await storeUsers(apiUser('c', { username: 'bob' }));
  await expect.poll(() => emitted.map(({ users }) => users.size)).toEqual([1, 2]);
});
