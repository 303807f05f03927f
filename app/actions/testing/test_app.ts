// The app without screens, its databases in memory, against a server of this machine: for tests of actions. A browser's
// parts are replaced by the test itself, before anything else loads:
//
//   vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
//   vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);

import { alertQueue } from '@platform/react_native/alert';
import { afterEach, beforeEach, vi } from 'vitest';
import { login } from '@/actions/remote/session';
import '@/client/rest/client'; // or the first test waits until this and the next are loaded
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

/** New for each test. */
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
    alertQueue.reset();
    keychain.reset();
    await DatabaseManagerSingleton.reset();
  });

  return {
    server,
    getStore,
    read: (sql: string) => readRows(getStore().database, sql),
    /** The next fitting requests go wrong. */
    fault: (method: string, path: string, trouble: object) => server.control('fault', { method, path, ...trouble }),

    /** As "bob", unless told otherwise. Everybody's password is "secret". */
    async signIn({ loginId = 'bob', password = 'secret' }: { loginId?: string; password?: string } = {}) {
      await NetworkManagerSingleton.createClient(server.url);
      const config = { DiagnosticId: 'harbour' };
      return login(server.url, { loginId, password, config, serverDisplayName: 'Harbour' });
    },

    /** The dialog on screen in short, after which the next one comes: "Title: text [Button, Button]". */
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
