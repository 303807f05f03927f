import { Navigation } from '@platform/navigation/navigation';
import { useEffect } from 'react';
import { useIntl } from 'react-intl';
import { Launch } from '@/constants';
import type { LaunchOptions } from '@/navigation/launch_options';

/** Follows the link that the app was opened with, and each one that comes later with a new server. */
export function useLaunchLink(componentId: string, { launchType, launchError, extra }: LaunchOptions) {
  const intl = useIntl();

  // biome-ignore lint/correctness/useExhaustiveDependencies: another language is no new link.
  useEffect(() => {
    if (launchType !== Launch.DeepLink) return;
    // Not at once: what is mounted twice would follow it twice.
    const timer = setTimeout(async () => {
      // The screen is built anew for another server, and has these props again.
      Navigation.updateProps(componentId, { launchType: Launch.Normal, launchError: undefined, extra: undefined });
      const url = extra && 'url' in extra ? extra.url : undefined;
      const { alertInvalidDeepLink, handleDeepLink } = await import('@/actions/remote/deep_link');
      const isInvalid =
        launchError || (url && (await handleDeepLink(url, { intl, location: componentId, asServer: true })).error);
      if (isInvalid) alertInvalidDeepLink(intl);
    });
    return () => clearTimeout(timer);
  }, [componentId, launchType, launchError, extra]);
}
