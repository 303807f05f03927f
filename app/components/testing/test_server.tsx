// Provides what the components of a server's screens need in tests.

import { type ReactNode, useState } from 'react';
import '@/client/rest/client'; // loads it now, or the first test would have to wait for it
import { Preferences } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { setCurrentUserId } from '@/database/operator/system_values';
import { openTestOperator } from '@/database/testing/test_database';
import { forgetUnsavedTexts } from '@/database/unsaved_text';
import { DatabaseProvider } from '@/hooks/database_context';
import { OpenListContext } from '@/hooks/open_list';
import { ServerUrlProvider } from '@/hooks/server_context';
import { CustomThemeProvider } from '@/hooks/ThemeProvider';
import { LocaleProvider } from '@/hooks/user_locale';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { OpenList } from '@/state/open_lists';
import '@/components/emoji/Emoji'; // loads it now, or the first emoji would have to wait for it

export const SERVER = 'https://harbour.example';
const server = { displayName: 'Harbour', url: SERVER };

/** These tests have no images. Hides the "error" events, after which components would remove the images. */
window.addEventListener('error', (event) => event.target instanceof Image && event.stopImmediatePropagation(), {
  capture: true,
});

/** Makes the first image fail to load. It is outside the document then, so that the listener above can't hide it. */
export function failToLoad() {
  const img = document.querySelector('img');
  const { parentElement } = img ?? {};
  img?.remove();
  img?.dispatchEvent(new Event('error'));
  if (img) parentElement?.append(img);
}

/** Opens a client without a server, and an empty database in memory. The current user is "me". */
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
      forgetUnsavedTexts(SERVER);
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
            <CustomThemeProvider theme={theme}>
              <InList>{children}</InList>
            </CustomThemeProvider>
          </ServerUrlProvider>
        </DatabaseProvider>
      </LocaleProvider>
    ),
  };
}

/** Gives each rendering a list of its own, or what a test opens would stay open in the next one. */
function InList({ children }: { children: ReactNode }) {
  const [list] = useState(() => new OpenList());
  return <OpenListContext value={list}>{children}</OpenListContext>;
}
