import type { ManagedConfig } from '@platform/device/managed_config';
import { Launch } from '@/constants';
import { BuildConfig } from '@/constants/build_config';
import { serverAddressOf } from '@/navigation/deep_link';
import type { LaunchOptions } from '@/navigation/launch_options';
import { isSameServer } from '@/utils/url/url';

interface Prefilled {
  url: string;
  name: string;
  /** Whether the screen connects at once, without the user pressing a button. */
  connects: boolean;
  /** Whether a link to another server was refused, because the app may only connect to the managed one. */
  deniesLink: boolean;
}

/** Whether the device's management allows no other server than its own. */
export const isLocked = ({ allowOtherServers, serverUrl }: ManagedConfig) =>
  allowOtherServers === 'false' && Boolean(serverUrl);

/** The initial values of the fields. */
export function prefill(launch: LaunchOptions, managed: ManagedConfig): Prefilled {
  const given = withoutOtherServer(launch, managed);
  const link = linkedServer(launch);
  const url = (!isLocked(managed) && link) || given.serverUrl || managed.serverUrl || BuildConfig.DefaultServerUrl;
  const name = given.displayName || managedNameOf(url, managed) || BuildConfig.DefaultServerName;
  if (link) {
    const isAllowed = !isLocked(managed) || isSameServer(link, managed.serverUrl);
    return fill({ url, name, isAutomatic: isAllowed, deniesLink: !isAllowed });
  }
  const isAutomatic = isLocked(managed) || (BuildConfig.AutoSelectServerUrl && !launch.isLoggedOut);
  if (launch.launchType !== Launch.AddServer) return fill({ url, name, isAutomatic });
  return fill({ url: given.serverUrl, name: given.displayName, isAutomatic });
}

interface FillOptions {
  url?: string;
  name?: string;
  isAutomatic?: boolean;
  deniesLink?: boolean;
}

const fill = ({ url = '', name = '', isAutomatic = false, deniesLink = false }: FillOptions = {}): Prefilled => ({
  url,
  name,
  connects: isAutomatic && url !== '' && name !== '',
  deniesLink,
});

/** The managed name, but only for the managed server. */
const managedNameOf = (url: string, { serverName, serverUrl }: ManagedConfig) =>
  !serverUrl || isSameServer(url, serverUrl) ? serverName : undefined;

/** With a locked configuration the address is the managed one. The name of another server is then dropped. */
function withoutOtherServer({ serverUrl, displayName }: LaunchOptions, managed: ManagedConfig) {
  if (!isLocked(managed)) return { serverUrl, displayName };
  const isOther = serverUrl && !isSameServer(serverUrl, managed.serverUrl);
  return { serverUrl: managed.serverUrl, displayName: isOther ? undefined : displayName };
}

function linkedServer({ launchType, extra }: LaunchOptions) {
  const isLink = launchType === Launch.DeepLink || launchType === Launch.AddServerFromDeepLink;
  return isLink && extra && 'url' in extra ? serverAddressOf(extra) : undefined;
}
