/*
 * Supplies the picker's view with the server's settings from the database: which switches may be
 * offered, and the interval that the description of persistent notifications mentions. The props
 * follow the stored values while the sheet is open.
 */
import { observeConfigIntValue } from '@/database/queries/config';
import { observeIsPostAcknowledgementsEnabled, observePersistentNotificationsEnabled } from '@/database/queries/post';
import { withObservables } from '@/hooks/with_observables';
import { PostPriorityPickerView } from './PostPriorityPickerView';

export const PostPriorityPicker = withObservables([], ({ database }) => ({
  isPostAcknowledgementEnabled: observeIsPostAcknowledgementsEnabled(database),
  isPersistenNotificationsEnabled: observePersistentNotificationsEnabled(database),
  persistentNotificationInterval: observeConfigIntValue(database, 'PersistentNotificationIntervalMinutes'),
}))(PostPriorityPickerView);
