import { isRecent } from '@platform/device/clock';
import { useEffect } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { distinctUntilChanged, map } from 'rxjs';
import { setLastServerVersionCheck } from '@/actions/local/system';
import { toMilliseconds } from '@/constants/duration';
import { getServer } from '@/database/queries/app/servers';
import { observeConfigValue } from '@/database/queries/config';
import { observeLastServerVersionCheck } from '@/database/queries/system';
import { observeCurrentUser } from '@/database/queries/user';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { isSupportedServer, unsupportedServer } from '@/utils/server/server';
import { isSystemAdmin } from '@/utils/user/user';

interface Props {
  version?: string;
  /** When the administrator was last told, in milliseconds since the epoch. */
  lastChecked: number;
  isAdmin: boolean;
}

const PAUSE = toMilliseconds({ days: 1 });

function ServerVersionCheck({ version, lastChecked, isAdmin }: Props) {
  const serverUrl = useServerUrl();
  const intl = useIntl();

  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of language is no reason to alert again.
  useEffect(() => {
    if (version && !isRecent(lastChecked, PAUSE) && !isSupportedServer(version))
      void tellOnce(serverUrl, intl, { isAdmin });
  }, [version, isAdmin, lastChecked, serverUrl]);
  return null;
}

async function tellOnce(serverUrl: string, intl: IntlShape, { isAdmin }: { isAdmin: boolean }) {
  const server = await getServer(serverUrl);
  unsupportedServer(server?.displayName ?? '', intl, { isSystemAdmin: isAdmin });
  await setLastServerVersionCheck(serverUrl);
}

/** Draws nothing. Alerts administrators once a day if the server's version is no longer supported. */
export const ServerVersion = withObservables([], ({ database }) => ({
  version: observeConfigValue(database, 'Version'),
  lastChecked: observeLastServerVersionCheck(database),
  isAdmin: observeCurrentUser(database).pipe(
    map((user) => isSystemAdmin(user?.roles ?? '')),
    distinctUntilChanged(),
  ),
}))(ServerVersionCheck);
