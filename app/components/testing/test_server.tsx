// What components of a server's screens need around them, for tests.

import type { ReactNode } from 'react';
import '@/client/rest/client'; // or the first test waits until it is loaded
import { Preferences } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { setCurrentUserId } from '@/database/queries/system';
import { openTestOperator } from '@/database/testing/test_database';
import { DatabaseProvider } from '@/hooks/database_context';
import { ServerUrlProvider } from '@/hooks/server_context';
import { CustomThemeProvider } from '@/hooks/ThemeProvider';
import { LocaleProvider } from '@/hooks/user_locale';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import '@/components/emoji/Emoji'; // or the first emoji of a test waits until it is loaded

export const SERVER = 'https://harbour.example';
const server = { displayName: 'Harbour', url: SERVER };

/** Nobody serves pictures here. One that hears of it would give up its address. */
window.addEventListener('error', (event) => event.target instanceof Image && event.stopImmediatePropagation(), {
  capture: true,
});

/** A client that nobody answers, and an empty database in memory, whose user is "me". */
export async function openTestServer() {
  const { database, operator } = await openTestOperator();
  DatabaseManagerSingleton.serverDatabases[SERVER] = { database, operator };
  const client = await NetworkManagerSingleton.createClient(SERVER);
  await setCurrentUserId(operator, 'me');
  return {
    client,
    database,
    operator,

    async close() {
      NetworkManagerSingleton.reset();
      delete DatabaseManagerSingleton.serverDatabases[SERVER];
      await database.close();
    },

    setConfig: (config: Record<string, string>) =>
      operator.handleConfigs({
        configs: Object.entries(config).map(([id, value]) => ({ id, value })),
        configsToDelete: [],
        prepareRecordsOnly: false,
      }),

    frame: (children: ReactNode, theme: Theme = Preferences.THEMES.denim) => (
      <LocaleProvider locale="en">
        <DatabaseProvider database={database}>
          <ServerUrlProvider server={server}>
            <CustomThemeProvider theme={theme}>{children}</CustomThemeProvider>
          </ServerUrlProvider>
        </DatabaseProvider>
      </LocaleProvider>
    ),
  };
}
