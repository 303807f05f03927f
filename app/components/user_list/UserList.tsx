import { map } from 'rxjs';
import { observeUserRowSettings } from '@/components/user/user_row_settings';
import { toMilliseconds } from '@/constants/duration';
import { gt, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { queryAllUsers } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { UserListView } from './UserListView';

export const UserList = withObservables([], ({ database }) => ({
  ...observeUserRowSettings(database),
  changes: observeChanges(database),
}))(UserListView);

/**
 * Observes what rows show of the users who have changed within the last day. That includes all changes since the list
 * was loaded, even if the device's clock is wrong.
 */
const observeChanges = (database: Database) =>
  queryAllUsers(database)
    .extend(where('update_at', gt(Date.now() - toMilliseconds({ days: 1 }))))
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
