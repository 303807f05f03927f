// Runs the app without screens, with databases in memory, against a local server: for tests of actions. The test has to
// replace a browser's parts before anything else loads:
//
//   vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
//   vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);

import { alertQueue } from '@platform/react_native/alert';
import { afterEach, beforeEach, vi } from 'vitest';
import { login } from '@/actions/remote/session';
import { resetThreadWalks } from '@/actions/remote/thread_walk';
import '@/client/rest/client'; // load these now, or the first test's time includes it
import '@/database/manager/server_database';
import { TestServer } from '@server/testing/test_server';
import { resetCallsStores } from '@/calls/testing/test_calls';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { MemoryEngine } from '@/database/testing/memory_engine';
import { readRows } from '@/database/testing/test_database';
import { AppsManagerSingleton } from '@/managers/apps_manager';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { keychain } from './test_platform';

/** Starts a new server and a new app for each test. */
export function openTestApp() {
  const server = new TestServer();
  const getStore = () => DatabaseManagerSingleton.getServerDatabaseAndOperator(server.url);

  beforeEach(async () => {
    vi.stubGlobal('navigator', {});
    const engine = await MemoryEngine.create();
    DatabaseManagerSingleton.setUp(() => engine);
    await DatabaseManagerSingleton.createAppDatabase();
  });

  afterEach(async () => {
    AppsManagerSingleton.reset();
    NetworkManagerSingleton.reset();
    EphemeralStoreSingleton.reset();
    resetCallsStores();
    resetThreadWalks();
    alertQueue.reset();
    keychain.reset();
    await DatabaseManagerSingleton.reset();
  });

  return {
    server,
    getStore,
    read: (sql: string) => readRows(getStore().database, sql),
    /** Makes the next requests that match fail or wait. */
    fault: (method: string, path: string, trouble: object) => server.control('fault', { method, path, ...trouble }),

    /** Signs in, by default as "bob". Everybody's password is "secret". */
    async signIn({ loginId = 'bob', password = 'secret' }: { loginId?: string; password?: string } = {}) {
      await NetworkManagerSingleton.createClient(server.url);
      const config = { DiagnosticId: 'harbour' };
      return login(server.url, { loginId, password, config, serverDisplayName: 'Harbour' });
    },

    /** Answers the alert on screen and returns its text as "Title: text [Button, Button]". */
    answerAlert(buttonText?: string) {
      const alert = alertQueue.first();
      if (!alert) return undefined;
      const { title, message, buttons } = alert;
      const button = buttons.find(({ text }) => text === buttonText) ?? buttons[0];
      if (button) alertQueue.answer(alert, button);
      return `${title}: ${message} [${buttons.map(({ text }) => text).join(', ')}]`;
    },
  };
}
