import { combineLatest, distinctUntilChanged, map, type Observable } from 'rxjs';
import { toMilliseconds } from '@/constants/duration';
import type { Database } from '@/database/objects/database';
import { observeConfigBooleanValue, observeConfigIntValue, observeConfigValue } from './config';
import { observeCurrentUser } from './user';

/**
 * Whether the user has to accept the server's terms; not before the user is stored. Time alone doesn't change it: an
 * acceptance that runs out is noticed at the next start, or when something else changes.
 */
export const observeShowToS = (database: Database): Observable<boolean> =>
  combineLatest([
    observeConfigBooleanValue(database, 'EnableCustomTermsOfService'),
    observeConfigValue(database, 'CustomTermsOfServiceId'),
    observeConfigIntValue(database, 'CustomTermsOfServiceReAcceptancePeriod'),
    observeCurrentUser(database),
  ]).pipe(
    map(([isEnabled, termsId, days, user]) => {
      if (!isEnabled || !user) return false;
      if (user.termsOfServiceId !== (termsId ?? '')) return true;
      // Without a period an acceptance holds for ever.
      return days > 0 && Date.now() - user.termsOfServiceCreateAt > toMilliseconds({ days });
    }),
    distinctUntilChanged(),
  );
