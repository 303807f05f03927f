import { combineLatest, distinctUntilChanged, map, type Observable } from 'rxjs';
import { toMilliseconds } from '@/constants/duration';
import type { Database } from '@/database/objects/database';
import { observeTimeCorrections, serverNow } from '@/state/server_clock';
import { observeConfigBooleanValue, observeConfigIntValue, observeConfigValue } from './config';
import { observeCurrentUser } from './user';

/**
 * Whether the user has to accept the server's terms of service. Emits false until the user is stored. No timer runs: an
 * acceptance that expires is only noticed at the next start, or when one of these values changes.
 */
export const observeShowToS = (database: Database, serverUrl: string): Observable<boolean> =>
  combineLatest([
    observeConfigBooleanValue(database, 'EnableCustomTermsOfService'),
    observeConfigValue(database, 'CustomTermsOfServiceId'),
    observeConfigIntValue(database, 'CustomTermsOfServiceReAcceptancePeriod'),
    observeCurrentUser(database),
    observeTimeCorrections(),
  ]).pipe(
    map(([isEnabled, termsId, days, user]) => {
      if (!isEnabled || !user) return false;
      if (user.termsOfServiceId !== (termsId ?? '')) return true;
      // Without a period, an acceptance never expires.
      return days > 0 && serverNow(serverUrl) - user.termsOfServiceCreateAt > toMilliseconds({ days });
    }),
    distinctUntilChanged(),
  );
