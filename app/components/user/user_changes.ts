import { map, type Observable } from 'rxjs';
import { toMilliseconds } from '@/constants/duration';
import type { UserModel } from '@/database/models/user';
import { gt, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { queryAllUsers } from '@/database/queries/user';
import { serverNow } from '@/state/server_clock';
import type { ApiUser } from '@/types/user';

type Change = Pick<
  ApiUser,
  'first_name' | 'last_name' | 'last_picture_update' | 'nickname' | 'roles' | 'update_at' | 'username'
>;

/** By user id. */
export type UserChanges = ReadonlyMap<string, Change>;

/** Observes what rows show of the users who have changed since the call, or shortly before. */
export const observeUserChanges = (database: Database, serverUrl: string): Observable<UserChanges> =>
  queryAllUsers(database)
    .extend(where('update_at', gt(serverNow(serverUrl) - toMilliseconds({ minutes: 1 }))))
    .observeWithColumns(['update_at'])
    .pipe(map((users) => new Map(users.map((user) => [user.id, toChange(user)]))));

const toChange = (user: UserModel): Change => ({
  first_name: user.firstName,
  last_name: user.lastName,
  last_picture_update: user.lastPictureUpdate,
  nickname: user.nickname,
  roles: user.roles,
  update_at: user.updateAt,
  username: user.username,
});

/** The user as they are now. `user` comes from an earlier answer of the server. */
export function withChange<User extends ApiUser>(user: User, changes: UserChanges): User {
  const change = changes.get(user.id);
  return change && change.update_at > user.update_at ? { ...user, ...change } : user;
}
