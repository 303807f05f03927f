import type { Database } from '@/database/objects/database';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observeUser } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { NotificationIconView } from './NotificationIconView';

/** The picture of the message's author, or the one that an integration has chosen. */
export const NotificationIcon = withObservables(
  ['senderId'],
  ({ database, senderId }: { database: Database; senderId: string }) => ({
    author: observeUser(database, senderId),
    isOverrideEnabled: observeConfigBooleanValue(database, 'EnablePostIconOverride'),
  }),
)(NotificationIconView);
