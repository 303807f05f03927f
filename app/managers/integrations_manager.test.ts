/*
 * Checks against a test server how long `ServerIntegrationsManager` keeps a team's commands, and
 * which completions the server suggests for a typed command. The managers live in a singleton, so
 * they are reset after each test; otherwise kept commands would answer the next test's requests.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchSuggestions } from '@/actions/remote/command';
import { openTestApp } from '@/actions/testing/test_app';
import { IntegrationsManagerSingleton } from './integrations_manager';
import { NetworkManagerSingleton } from './network_manager';

// `vi.mock` is moved above the imports, so the factory has to import its double itself.
vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');

const { server, signIn, fault } = openTestApp();
beforeEach(async () => {
  await signIn();
});
afterEach(() => {
  vi.useRealTimers();
  IntegrationsManagerSingleton.reset();
});

test('a team’s commands are kept for a minute, a failure not at all', async () => {
  const asked = vi.spyOn(NetworkManagerSingleton.getClient(server.url), 'getCommandsList');
  const manager = IntegrationsManagerSingleton.getManager(server.url);
  // Only `Date` is faked and stands still until it is set. Real timers keep running for the
  // requests.
  vi.useFakeTimers({ toFake: ['Date'] });
  await fault('GET', 'commands', { status: 400 });
  expect(await manager.fetchCommands('t1')).toEqual([]);
  expect(await manager.fetchCommands('t1')).toContainEqual(expect.objectContaining({ trigger: 'tide' }));
  // At 59,999 ms the list still counts as recent; one more millisecond makes it 60,000, and `t1`
  // is asked for again.
  vi.setSystemTime(Date.now() + 59_999);
  await manager.fetchCommands('t1');
  await manager.fetchCommands('t2');
  vi.setSystemTime(Date.now() + 1);
  await manager.fetchCommands('t1');
  // The calls are the failure, its repetition, the other team, and `t1` after the minute.
  expect(asked.mock.calls.flat()).toEqual(['t1', 't1', 't2', 't1']);
});

test('the server knows the next steps of a command', async () => {
  const after = async (text: string) =>
    (await fetchSuggestions(server.url, text, { teamId: 't1', channelId: 'c1' })).suggestions?.map(
      ({ Complete }) => Complete,
    );
  expect(await after('/tide ')).toEqual(['tide today', 'tide tomorrow']);
  expect(await after('/tide today h')).toEqual(['tide today high']);
  expect(await after('/echo hello')).toEqual([]);
});
