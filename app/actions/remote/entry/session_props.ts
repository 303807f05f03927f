import { version } from '@platform/device/app_version';
import { check } from '@platform/permissions/permissions';
import { attempt } from '@/actions/attempt';
import type { GroupLabel } from '@/client/rest/metrics';
import { PushProxy } from '@/constants';
import { SYSTEM_IDENTIFIERS } from '@/constants/database';
import { getConfigValue } from '@/database/queries/config';
import { getPushVerificationStatus } from '@/database/queries/system';
import { PushNotificationsSingleton } from '@/managers/push_notifications';
import { isMinimumServerVersion } from '@/utils/server/version';

const {
  PUSH_PROXY_RESPONSE_NOT_AVAILABLE,
  PUSH_PROXY_RESPONSE_UNKNOWN,
  PUSH_PROXY_STATUS_NOT_AVAILABLE,
  PUSH_PROXY_STATUS_UNKNOWN,
  PUSH_PROXY_STATUS_VERIFIED,
} = PushProxy;

/** Asks the server whether its notifications reach this device, unless the answer is stored already. */
export const verifyPushProxy = (serverUrl: string) =>
  attempt('error on verifyPushProxy', serverUrl, async ({ client, database, operator }) => {
    const deviceToken = await PushNotificationsSingleton.getDeviceTokenFor(serverUrl);
    const known = await getPushVerificationStatus(database);
    if (!deviceToken || (known && known !== PUSH_PROXY_STATUS_UNKNOWN)) return {};
    const { data } = await client.ping({ deviceId: deviceToken });
    const answer = data?.CanReceiveNotifications;
    if (answer === PUSH_PROXY_RESPONSE_UNKNOWN) return {};
    const isRefused = answer === PUSH_PROXY_RESPONSE_NOT_AVAILABLE;
    const value = isRefused ? PUSH_PROXY_STATUS_NOT_AVAILABLE : PUSH_PROXY_STATUS_VERIFIED;
    const systems = [{ id: SYSTEM_IDENTIFIERS.PUSH_VERIFICATION_STATUS, value }];
    await operator.handleSystem({ systems, prepareRecordsOnly: false });
    return {};
  });

/** Tells the server where to send this session's notifications, and whether the device may show them. */
export const setExtraSessionProps = (serverUrl: string, groupLabel?: GroupLabel) =>
  attempt('error on setExtraSessionProps', serverUrl, async ({ client, database }) => {
    const deviceToken = await PushNotificationsSingleton.getDeviceTokenFor(serverUrl);
    const serverVersion = await getConfigValue(database, 'Version');
    if (!deviceToken && !isMinimumServerVersion(serverVersion, 10, 1)) return {};
    const permission = await check('notifications');
    const isDisabled = permission !== 'granted';
    await client.setExtraSessionProps(deviceToken, {
      notificationsDisabled: isDisabled,
      mobileVersion: version,
      groupLabel,
    });
    return {};
  });
