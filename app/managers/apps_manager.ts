import { type Observable, of } from 'rxjs';
import type { GroupLabel } from '@/client/rest/metrics';
import type { AppBinding } from '@/types/app';

/** Knows what the apps of a server add to its channels. */
class AppsManager {
  async isAppsEnabled(_serverUrl: string): Promise<boolean> {
    return false;
  }

  observeIsAppsEnabled(_serverUrl: string): Observable<boolean> {
    return of(false);
  }

  /** The entries that the apps offer at a top-level location, such as the menu of a post. */
  observeBindings(_serverUrl: string, _location?: string, _forThread = false): Observable<AppBinding[]> {
    return of([]);
  }

  async fetchBindings(
    _serverUrl: string,
    _channelId: string,
    _forThread = false,
    _groupLabel?: GroupLabel,
  ): Promise<void> {}

  copyMainBindingsToThread(_serverUrl: string, _channelId: string): void {}

  async refreshAppBindings(_serverUrl: string, _groupLabel?: GroupLabel): Promise<void> {}
}

export const AppsManagerSingleton = new AppsManager();
