import { map } from 'rxjs';
import { observeUserRowSettings } from '@/components/user/user_row_settings';
import { toMilliseconds } from '@/constants/duration';
import { gt, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { queryAllUsers } from '@/database/queries/user';
import { withServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { serverNow } from '@/state/server_clock';
import { UserListView } from './UserListView';

export const UserList = withServerUrl(
  withObservables(['serverUrl'], ({ database, serverUrl }: { database: Database; serverUrl: string }) => ({
    ...observeUserRowSettings(database),
    changes: observeChanges(database, serverNow(serverUrl) - toMilliseconds({ minutes: 1 })),
  }))(UserListView),
);

/** Observes what rows show of the users who have changed since the list was loaded, or shortly before. */
const observeChanges = (database: Database, since: number) =>
  queryAllUsers(database)
    .extend(where('update_at', gt(since)))
    .observeWithColumns(['last_picture_update', 'roles'])
    .pipe(
      map(
        (users) =>
          new Map(
            users.map(({ id, lastPictureUpdate: last_picture_update, roles, updateAt: update_at }) => [
              id,
              { last_picture_update, roles, update_at },
            ]),
          ),
      ),
    );
