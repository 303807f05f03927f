import { addSplitViewListener, type DeviceForm } from '@platform/device/split_view';
import { getAuthRedirect } from '@platform/media/auth_session';
import { Navigation } from '@platform/navigation/navigation';
import { Notifications } from '@platform/notifications/notifications';
import { Alert, Linking } from 'react-native';
import { Events, SupportedServer } from '@/constants';
import { MAIN_PANES } from '@/constants/screens';
import { getIntlShape, t } from '@/i18n/messages';
import { getAllServerCredentials, getServerCredentials } from '@/managers/server_credentials';
import { setScreensOrientation } from '@/navigation/navigation_listeners';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { isTablet } from '@/utils/device';
import { DeviceEvents } from '@/utils/device_events';
import { logDebug } from '@/utils/log';
import { isMinimumServerVersion } from '@/utils/server/version';

/** Handles events that concern the app as a whole, whichever screen is open. */
class GlobalEventHandler {
  #subscriptions: { remove(): void }[] = [];

  init(): void {
    this.reset();
    this.#subscriptions = [
      DeviceEvents.addListener(Events.SERVER_VERSION_CHANGED, onServerVersionChanged),
      addSplitViewListener(onDeviceFormChanged),
      Navigation.on('command', onScreensChanged),
      Linking.addEventListener('url', onLink),
      Notifications.addListener('permissionChanged', onNotificationPermissionChanged),
    ];
  }

  reset(): void {
    for (const subscription of this.#subscriptions) subscription.remove();
    this.#subscriptions = [];
  }
}

/** Opens a link. One that returns from a single-sign-on page is left to the `SSO` screen, which waits for it. */
async function onLink({ url }: { url: string }) {
  if (!url || url.startsWith(getAuthRedirect())) return;
  const { alertInvalidDeepLink, handleDeepLink } = await import('@/actions/remote/deep_link');
  const { error } = await handleDeepLink(url, { asServer: true });
  if (error) alertInvalidDeepLink(getIntlShape());
}

/** Tells each server whether this device shows notifications: it sends none to a session that doesn't. */
async function onNotificationPermissionChanged() {
  const { setExtraSessionProps } = await import('@/actions/remote/entry/session_props');
  for (const { serverUrl } of await getAllServerCredentials()) void setExtraSessionProps(serverUrl);
}

function onServerVersionChanged({ serverUrl, serverVersion }: { serverUrl: string; serverVersion?: string }) {
  if (!isTooOld(serverVersion)) return;
  const intl = getIntlShape();
  const title = { id: t('mobile.server_upgrade.title'), defaultMessage: 'Server upgrade required' };
  const text = {
    id: t('mobile.server_upgrade.description'),
    defaultMessage:
      '\nA server upgrade is required to use the Tavelune app. Please ask your System Administrator for details.\n',
  };
  const ok = { id: t('mobile.server_upgrade.button'), defaultMessage: 'OK' };
  Alert.alert(
    intl.formatMessage(title),
    intl.formatMessage(text),
    [{ text: intl.formatMessage(ok), onPress: () => serverUpgradeNeeded(serverUrl) }],
    { cancelable: false },
  );
}

/** A pre-release of the minimum version is too old. A text that isn't a version counts as new enough. */
function isTooOld(version = '') {
  const { MIN_REQUIRED_VERSION } = SupportedServer;
  const [, release, preRelease] = /^(\d+\.\d+\.\d+)(-[\w.-]+)?/.exec(version) ?? [];
  if (!release) return false;
  if (release === MIN_REQUIRED_VERSION) return Boolean(preRelease);
  return !isMinimumServerVersion(release, ...MIN_REQUIRED_VERSION.split('.').map(Number));
}

/** Logs out of a server that is too old for the app. */
export async function serverUpgradeNeeded(serverUrl: string) {
  if (!(await getServerCredentials(serverUrl))) return;
  DeviceEvents.emit(Events.SERVER_LOGOUT, { serverUrl, removeServer: false });
}

/**
 * When the window becomes as wide as a tablet, there is room for a channel beside the list, so one opens there. What was
 * open stays in view either way.
 */
async function onDeviceFormChanged({ isTablet }: DeviceForm) {
  setScreensOrientation(isTablet);
  try {
    if (isTablet) await openMissingChannel();
    await moveMainPane();
  } catch (error) {
    logDebug('error on keeping a channel in view', error);
  }
}

/** What a thread, a form or a sheet covered while the window became a tablet's moves beside the list once it is on top. */
function onScreensChanged() {
  const isThere = MAIN_PANES.some((pane) => NavigationStoreSingleton.getScreensInStack().includes(pane));
  if (isTablet() && isThere) void moveMainPane();
}

const moveMainPane = async () => (await import('@/actions/local/main_pane')).moveMainPane();
const openMissingChannel = async () => (await import('@/actions/remote/missing_channel')).openMissingChannel();

export const GlobalEventHandlerSingleton = new GlobalEventHandler();
