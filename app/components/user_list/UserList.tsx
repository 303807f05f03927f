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
  newPictures: observeNewPictures(database),
}))(UserListView);

/**
 * Observes the users whose picture was changed within the last day. That includes all changes since the list was
 * loaded, even if the device's clock is wrong.
 */
const observeNewPictures = (database: Database) =>
  queryAllUsers(database)
    .extend(where('last_picture_update', gt(Date.now() - toMilliseconds({ days: 1 }))))
    .observeWithColumns(['last_picture_update'])
    .pipe(map((users) => new Map(users.map(({ id, lastPictureUpdate }) => [id, lastPictureUpdate]))));
