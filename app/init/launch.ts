/** Decides which server the app opens, and which screen comes first. */

import { EmmModule } from '@platform/device/emm_module';
import { showWhole } from '@platform/navigation/whole_view';
import { isShown } from '@platform/notifications/notification';
import { Notifications } from '@platform/notifications/notifications';
import { Linking } from 'react-native';
import { hasSessionEnded } from '@/actions/remote/logout';
import { Events, Launch, PushNotification } from '@/constants';
import { BuildConfig } from '@/constants/build_config';
import { getOnboardingViewed } from '@/database/queries/app/global';
import { PushNotificationsSingleton } from '@/managers/push_notifications';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { getServerCredentials } from '@/managers/server_credentials';
import type { LaunchOptions } from '@/navigation/launch_options';
import { resetToOnboarding, resetToSelectServer } from '@/navigation/roots';
import { getEndedSession } from '@/state/ended_session';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { DeviceEvents } from '@/utils/device_events';
import { convertToNotificationData, type ReceivedNotification } from '@/utils/notification';
import { COLD_START, chooseServer, notificationIn } from './choose_server';

const { SESSION } = PushNotification.NOTIFICATION_TYPE;
/** How long the start waits for the server to say whether a session has ended, in milliseconds. */
const SERVER_PATIENCE_MS = 5000;
/** How long it waits for the host to name the server to sign in to. The page has asked for that before the scripts. */
const HOST_PATIENCE_MS = 500;

/** Opens the app with the link or the tapped notification that started it, or as the person left it. */
export async function initialLaunch() {
  const link = await Linking.getInitialURL();
  if (link) {
    const { getLaunchPropsFromDeepLink } = await import('@/actions/remote/deep_link');
    return launchApp(getLaunchPropsFromDeepLink(link, { coldStart: true }));
  }
  const opened = await Notifications.getInitialNotification();
  if (!opened || !isShown(opened.payload.type)) return launchApp(COLD_START);

  const notification = convertToNotificationData(opened);
  EphemeralStoreSingleton.setProcessingNotification(notification.identifier ?? '');
  return launchApp(await getLaunchPropsFromNotification(notification, { coldStart: true }));
}

export async function getLaunchPropsFromNotification(
  notification: ReceivedNotification,
  { coldStart = false }: { coldStart?: boolean } = {},
): Promise<LaunchOptions> {
  const serverUrl = await PushNotificationsSingleton.getServerUrlFromNotification(notification);
  return {
    launchType: Launch.Notification,
    coldStart,
    extra: notification,
    ...(serverUrl ? { serverUrl } : { launchError: true }),
  };
}

/** Gives the id of the first screen, or "" when none was opened. */
export const launchApp = (options: LaunchOptions): Promise<string> => showWhole(launch(options));

/** Opens the app anew, as after a logout. */
export const relaunchApp = (options: LaunchOptions): Promise<string> => launchApp(options);

async function launch(options: LaunchOptions): Promise<string> {
  const { chosen, props } = await chooseServer(options);
  if (chosen && notificationIn(props)?.payload?.type === SESSION) {
    if (!(await inTime(hasSessionEnded(chosen), SERVER_PATIENCE_MS))) return launchApp(COLD_START);
    DeviceEvents.emit(Events.SESSION_EXPIRED, chosen);
    return '';
  }
  if (chosen && (await getServerCredentials(chosen))) {
    const { openServer } = await import('./open_server'); // loaded here, since nobody needs this code before signing in
    return openServer(chosen, props, launchApp);
  }
  await inTime(EmmModule.getManagedConfig(), HOST_PATIENCE_MS);
  const isNew = BuildConfig.ShowOnboarding && !(await getOnboardingViewed());
  const ended = getEndedSession(props.serverUrl);
  const login = ended ? { ...props, ...ended, isSessionOver: true } : props;
  const root = await (isNew ? resetToOnboarding(login) : resetToSelectServer(login));
  SecurityManagerSingleton.uncover();
  return root;
}

/** Undefined when the answer takes longer. */
const inTime = <Answer>(answer: Promise<Answer>, patience: number) =>
  Promise.race([answer, new Promise<undefined>((resolve) => setTimeout(resolve, patience))]);
