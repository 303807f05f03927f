/*
 * Connects `UsersListView` to the database. `users` is the trigger, so another array is observed
 * afresh. A new value of `changes` renders the view again even though `users` is still the same
 * array.
 */
import { observeChanges } from '@/components/record_changes';
import { observeUserRowSettings } from '@/components/user/user_row_settings';
import type { Database } from '@/database/objects/database';
import { observeCurrentUserId } from '@/database/queries/system';
import { withObservables } from '@/hooks/with_observables';
import { type UsersListProps, UsersListView } from './UsersListView';

type Given = Pick<UsersListProps, 'users'> & { database: Database };

export const UsersList = withObservables(['users'], ({ database, users }: Given) => ({
  ...observeUserRowSettings(database),
  currentUserId: observeCurrentUserId(database),
  changes: observeChanges(users),
}))(UsersListView);
