/*
 * Offers the shared settings as one observable for each field of UserRowSettings, so that a list
 * can subscribe once instead of in each row.
 */
import { distinctUntilChanged, map } from 'rxjs';
import type { Database } from '@/database/objects/database';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observeCurrentUser, observeTeammateNameDisplay } from '@/database/queries/user';

/** Settings that all rows of a list of users share. */
export interface UserRowSettings {
  isCustomStatusEnabled: boolean;
  hideGuestTags: boolean;
  /** The current user's language. */
  locale?: string;
  teammateNameDisplay: string;
}

/**
 * The user record can change for other reasons; distinctUntilChanged lets the locale through only
 * when it differs. It is undefined while there is no current user.
 */
export const observeUserRowSettings = (database: Database) => ({
  isCustomStatusEnabled: observeConfigBooleanValue(database, 'EnableCustomUserStatuses'),
  hideGuestTags: observeConfigBooleanValue(database, 'HideGuestTags'),
  locale: observeCurrentUser(database).pipe(
    map((user) => user?.locale),
    distinctUntilChanged(),
  ),
  teammateNameDisplay: observeTeammateNameDisplay(database),
});
