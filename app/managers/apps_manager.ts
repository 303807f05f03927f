import type { GroupLabel } from '@/client/rest/metrics';

/** Knows what the apps of a server add to its channels. */
class AppsManager {
  async isAppsEnabled(_serverUrl: string): Promise<boolean> {
    return false;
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
