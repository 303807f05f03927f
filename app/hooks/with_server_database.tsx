import { showWhole, useMissingPart } from '@platform/navigation/whole_view';
import { type ComponentType, useLayoutEffect, useMemo, useState } from 'react';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { ServersModel } from '@/database/models/server';
import type { Database } from '@/database/objects/database';
import { subscribeActiveServers } from '@/database/queries/app/server_lists';
import { secureGetFromRecord } from '@/utils/values';
import { DatabaseProvider } from './database_context';
import { ServerUrlProvider } from './server_context';
import { ThemeProvider } from './ThemeProvider';
import { UserLocaleProvider } from './user_locale';

interface ActiveServer {
  database: Database;
  serverDisplayName: string;
  serverUrl: string;
}

/**
 * Wraps a screen so that it reads the server which is active as it opens: its database, name and URL, and its user's
 * language and theme. Only a screen that `followsActive` is created anew when another server becomes active. Once its
 * server is signed out, it draws nothing.
 */
export const withServerDatabase = <Props extends object>(
  Component: ComponentType<Props>,
  { followsActive = false }: { followsActive?: boolean } = {},
) =>
  function ServerDatabaseComponent(props: Props) {
    const { database, serverDisplayName = '', serverUrl = '' } = useServer(followsActive) ?? {};
    const server = useMemo(() => ({ displayName: serverDisplayName, url: serverUrl }), [serverDisplayName, serverUrl]);
    useMissingPart(!database);
    if (!database) return null;
    return (
      <DatabaseProvider key={serverUrl} database={database}>
        <UserLocaleProvider>
          <ServerUrlProvider server={server}>
            <ThemeProvider>
              <Component {...props} />
            </ThemeProvider>
          </ServerUrlProvider>
        </UserLocaleProvider>
      </DatabaseProvider>
    );
  };

/**
 * Returns the server that the screen reads. While the database of a newly active server isn't open yet, that is still
 * the server before.
 */
function useServer(followsActive: boolean) {
  const [active, setActive] = useState<ActiveServer>();
  useLayoutEffect(() => {
    let shownUrl = '';
    const subscription = subscribeActiveServers((servers) => {
      const server = shownUrl && !followsActive ? servers.find(({ url }) => url === shownUrl) : findNewest(servers);
      if (!server) return setActive(undefined);
      const open = secureGetFromRecord(DatabaseManagerSingleton.serverDatabases, server.url);
      if (!open) return;
      if (shownUrl && shownUrl !== server.url) void showWhole(Promise.resolve());
      shownUrl = server.url;
      setActive({ database: open.database, serverDisplayName: server.displayName, serverUrl: server.url });
    });
    return () => subscription?.unsubscribe();
  }, [followsActive]);
  return active;
}

const findNewest = ([first, ...others]: ServersModel[]) =>
  others.reduce((newest, server) => (newest && server.lastActiveAt > newest.lastActiveAt ? server : newest), first);
