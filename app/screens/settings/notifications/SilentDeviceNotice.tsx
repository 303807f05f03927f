/*
 * Warns on the settings screen when this device can't show notifications. The permission status
 * picks one of two forms: an explanation without a button, or a button that asks for the
 * permission.
 */
import { Notifications } from '@platform/notifications/notifications';
import type { PermissionStatus } from '@platform/permissions/permissions';
import { type MessageDescriptor, useIntl } from 'react-intl';
import { StyleSheet, View } from 'react-native';
import { SectionNotice } from '@/components/SectionNotice';
import { useNotificationStatus } from '@/hooks/use_notification_status';
import { t } from '@/i18n/messages';
import { ALLOW, ONLY_IF_INSTALLED, SILENT_DEVICE } from './silent_device';

const BLOCKED = {
  id: t('notifications.blocked'),
  defaultMessage:
    'The browser blocks them. Allow them beside the page’s address, under “Site settings”. If the app is installed, look in the settings of your device.',
};

/**
 * Statuses for which asking would not help. One that is missing here, apart from 'granted', gets
 * the button instead of a text.
 */
const REASONS: Partial<Record<PermissionStatus, MessageDescriptor>> = {
  blocked: BLOCKED,
  unavailable: ONLY_IF_INSTALLED,
};

/** Says why this device shows no notifications, and what helps. Draws nothing if it does. */
export function SilentDeviceNotice() {
  const { formatMessage } = useIntl();
  const status = useNotificationStatus();
  if (status === 'granted') return null;
  const reason = REASONS[status];
  // The answer to the request isn't used here. The notice disappears once `useNotificationStatus`
  // reports 'granted'.
  const allow = { text: formatMessage(ALLOW), onClick: () => void Notifications.requestPermission() };
  return (
    <View style={styles.box}>
      <SectionNotice
        primaryButton={reason ? undefined : allow}
        text={reason && formatMessage(reason)}
        title={formatMessage(SILENT_DEVICE)}
        type="warning"
      />
    </View>
  );
}

const styles = StyleSheet.create({ box: { padding: 16 } });
