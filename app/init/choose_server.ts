import { DeepLink, Launch } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getAllServerCredentials } from '@/managers/server_credentials';
import { serverAddressOf } from '@/navigation/deep_link';
import type { LaunchOptions, ParsedDeepLink } from '@/navigation/launch_options';

interface Choice {
  /** The server to open. Undefined if the person isn't signed in to any. */
  chosen?: string;
  /** The props of the first screen. */
  props: LaunchOptions;
}

export const COLD_START: LaunchOptions = { launchType: Launch.Normal, coldStart: true };

export async function chooseServer(props: LaunchOptions): Promise<Choice> {
  const link = linkIn(props);
  const address = link && serverAddressOf(link);
  if (address) return chooseServerOfLink(props, address, { isBare: link.type === DeepLink.Server });
  const isNotification = props.launchType === Launch.Notification && !props.launchError;
  return { chosen: isNotification ? props.serverUrl : await findActiveServer(), props };
}

/** If the app doesn't know the link's server, the active one opens: its home screen offers to add the other. */
async function chooseServerOfLink(
  props: LaunchOptions,
  address: string,
  { isBare }: { isBare: boolean },
): Promise<Choice> {
  const known = DatabaseManagerSingleton.searchUrl(address);
  if (known && isBare) {
    return { chosen: known, props: { ...props, serverUrl: known, extra: undefined, launchType: Launch.Normal } };
  }
  if (known) return { chosen: known, props: { ...props, serverUrl: known } };
  return { chosen: await findActiveServer(), props: { ...props, serverUrl: address } };
}

/** If the active server has lost its session, this gives another one that has a session. */
async function findActiveServer() {
  const signedIn = await getAllServerCredentials();
  const active = signedIn.length > 1 ? await DatabaseManagerSingleton.getActiveServerUrl() : undefined;
  return (signedIn.find(({ serverUrl }) => serverUrl === active) ?? signedIn[0])?.serverUrl;
}

const isLink = (extra: LaunchOptions['extra']): extra is ParsedDeepLink => extra !== undefined && 'url' in extra;

const linkIn = ({ launchType, extra }: LaunchOptions) =>
  launchType === Launch.DeepLink && isLink(extra) ? extra : undefined;

export const notificationIn = ({ launchType, extra }: LaunchOptions) =>
  launchType === Launch.Notification && !isLink(extra) ? extra : undefined;
