import { map } from 'rxjs';
import type { Database } from '@/database/objects/database';
import { queryUsersById } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { UsersList } from './UsersList';

interface Given {
  database: Database;
  userIds: readonly string[];
  /** Whether users without a stored profile get a row without a name. Otherwise their rows appear later. */
  showsUnknown?: boolean;
}

/** A `UsersList` of the users with these ids, in the same order. */
export const UsersByIdList = withObservables(['userIds'], ({ database, userIds, showsUnknown }: Given) => ({
  users: queryUsersById(database, userIds)
    .observe()
    .pipe(
      map((stored) => {
        const byId = new Map(stored.map((user) => [user.id, user]));
        return userIds.map((id) => byId.get(id)).filter((user) => user || showsUnknown);
      }),
    ),
}))(UsersList);
