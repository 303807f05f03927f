import { Navigation } from '@platform/navigation/navigation';
import { showWhole } from '@platform/navigation/whole_view';
import { useEffect } from 'react';
import { useIntl } from 'react-intl';
import { staysHere } from '@/actions/remote/gate';
import { Launch } from '@/constants';
import type { LaunchOptions } from '@/navigation/launch_options';

/** Follows the link with which the app was opened, and links that arrive later together with a new server. */
export function useLaunchLink(componentId: string, { launchType, launchError, extra }: LaunchOptions) {
  const intl = useIntl();

  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of language doesn't make the link a new one.
  useEffect(() => {
    if (launchType !== Launch.DeepLink) return;
    // Delayed, because React's strict mode mounts the screen twice and the link would be followed twice.
    const timer = setTimeout(() => {
      // Otherwise the link would be followed again when the screen is mounted for another server.
      Navigation.updateProps(componentId, { launchType: Launch.Normal, launchError: undefined, extra: undefined });
      void showWhole(followBehindGate());
    });
    const followBehindGate = async () => {
      if (await staysHere()) await showWhole(follow()); // anew, since unlocking the app may take long
    };
    const follow = async () => {
      const url = extra && 'url' in extra ? extra.url : undefined;
      const { alertInvalidDeepLink, handleDeepLink } = await import('@/actions/remote/deep_link');
      const isInvalid =
        launchError || (url && (await handleDeepLink(url, { intl, location: componentId, asServer: true })).error);
      if (isInvalid) alertInvalidDeepLink(intl);
    };
    return () => clearTimeout(timer);
  }, [componentId, launchType, launchError, extra]);
}
