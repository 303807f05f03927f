import { observeChanges } from '@/components/record_changes';
import type { Database } from '@/database/objects/database';
import { observeCurrentUserId } from '@/database/queries/system';
import { withObservables } from '@/hooks/with_observables';
import { UserItemView, type UserItemViewProps } from './UserItemView';
import { observeUserRowSettings } from './user_row_settings';

interface Given {
  database: Database;
  user?: UserItemViewProps['user'];
}

/** A single user's row. A list reads the settings once for all rows, and draws `UserItemView`. */
export const UserItem = withObservables(['user'], ({ database, user }: Given) => ({
  ...observeUserRowSettings(database),
  currentUserId: observeCurrentUserId(database),
  changes: observeChanges([user]),
}))(UserItemView);
