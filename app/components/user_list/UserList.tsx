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

/** Those of the last day: enough for a list that was loaded since, whatever the device's clock says. */
const observeNewPictures = (database: Database) =>
  queryAllUsers(database)
    .extend(where('last_picture_update', gt(Date.now() - toMilliseconds({ days: 1 }))))
    .observeWithColumns(['last_picture_update'])
    .pipe(map((users) => new Map(users.map(({ id, lastPictureUpdate }) => [id, lastPictureUpdate]))));
