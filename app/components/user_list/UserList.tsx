/*
 * Supplies `UserListView` with the row settings and user changes it needs, so that callers pass
 * neither.
 */
import { observeUserChanges } from '@/components/user/user_changes';
import { observeUserRowSettings } from '@/components/user/user_row_settings';
import type { Database } from '@/database/objects/database';
import { withServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { UserListView } from './UserListView';

/**
 * `withServerUrl` is outermost, because the observables inside need the `serverUrl` that it
 * supplies.
 */
export const UserList = withServerUrl(
  withObservables(['serverUrl'], ({ database, serverUrl }: { database: Database; serverUrl: string }) => ({
    ...observeUserRowSettings(database),
    changes: observeUserChanges(database, serverUrl),
  }))(UserListView),
);
