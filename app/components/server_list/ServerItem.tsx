/*
 * Connects a server's row to its live data: the record, the tutorial's state, trouble with the
 * database and the push status. ServerItemView receives the latest values as props and does the
 * drawing.
 */
import { of } from 'rxjs';
import { PushProxy } from '@/constants/push_proxy';
import { Tutorial } from '@/constants/tutorial';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { ServersModel } from '@/database/models/server';
import { observeTutorialWatched } from '@/database/queries/app/global';
import { observePushVerificationStatus } from '@/database/queries/system';
import { withObservables } from '@/hooks/with_observables';
import { ServerItemView } from './ServerItemView';

interface Given {
  server: ServersModel;
  /** Whether to show the tutorial, which only the first row does. */
  highlight: boolean;
}

export const ServerItem = withObservables(['server', 'highlight'], ({ server, highlight }: Given) => {
  // There may be no open database for this server, and then the push status can't be read. The row
  // gets the unknown status instead, which ServerItemView turns into a warning just for a
  // signed-in server without trouble.
  const database = DatabaseManagerSingleton.serverDatabases[server.url]?.database;
  return {
    record: server.observe(),
    isTutorialWatched: highlight ? observeTutorialWatched(Tutorial.MULTI_SERVER) : of(true),
    trouble: DatabaseManagerSingleton.observeTrouble(server.url),
    pushProxyStatus: database ? observePushVerificationStatus(database) : of(PushProxy.PUSH_PROXY_STATUS_UNKNOWN),
  };
})(ServerItemView);
