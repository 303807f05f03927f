import { distinctUntilChanged, map } from 'rxjs';
import type { Database } from '@/database/objects/database';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observeCurrentUser, observeTeammateNameDisplay } from '@/database/queries/user';

/** What a row needs to know beside its user: the same for all rows of a list. */
export interface UserRowSettings {
  isCustomStatusEnabled: boolean;
  hideGuestTags: boolean;
  /** The current user's. */
  locale?: string;
  teammateNameDisplay: string;
}

export const observeUserRowSettings = (database: Database) => ({
  isCustomStatusEnabled: observeConfigBooleanValue(database, 'EnableCustomUserStatuses'),
  hideGuestTags: observeConfigBooleanValue(database, 'HideGuestTags'),
  locale: observeCurrentUser(database).pipe(
    map((user) => user?.locale),
    distinctUntilChanged(),
  ),
  teammateNameDisplay: observeTeammateNameDisplay(database),
});
