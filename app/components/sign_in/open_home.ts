import type { LaunchOptions } from '@/navigation/launch_options';
import { resetToHome } from '@/navigation/roots';

/** Opens the home screen after signing in. `error` means that some of the server's data is still missing. */
export const openHome = ({ launchType, extra }: LaunchOptions, serverUrl: string, error?: unknown) =>
  resetToHome({ launchType, extra, serverUrl, ...(Boolean(error) && { launchError: true }) });
