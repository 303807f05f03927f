import type { LaunchOptions } from '@/navigation/launch_options';
import { resetToHome } from '@/navigation/roots';

/** Where a session leads. With an error, part of the server's data is still missing. */
export const openHome = ({ launchType, extra }: LaunchOptions, serverUrl: string, error?: unknown) =>
  resetToHome({ launchType, extra, serverUrl, ...(Boolean(error) && { launchError: true }) });
