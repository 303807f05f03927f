/*
 * Feeds `UsersListView` from the database: the caller gives `users` and `database`, and the view
 * gets the row settings, the current user's id and the changes of those users as they are
 * observed.
 */
import type { Database } from '@/database/objects/database';
import { observeCurrentUserId } from '@/database/queries/system';
import { withObservables } from '@/hooks/with_observables';
import { observeChanges } from './record_changes';
import { type UsersListProps, UsersListView } from './UsersListView';
import { observeUserRowSettings } from './user_row_settings';

type Given = Pick<UsersListProps, 'users'> & { database: Database };

export const UsersList = withObservables(['users'], ({ database, users }: Given) => ({
  ...observeUserRowSettings(database),
  currentUserId: observeCurrentUserId(database),
  changes: observeChanges(users),
}))(UsersListView);
