import { Notifications } from '@platform/notifications/notifications';
import { useIntl } from 'react-intl';
import { Alert, Pressable, StyleSheet, Text } from 'react-native';
import { combineLatest, distinctUntilChanged, map } from 'rxjs';
import { storeNotificationsOffered } from '@/actions/local/global';
import { BannerStrip } from '@/components/banner/BannerStrip';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { PushProxy } from '@/constants';
import { observeNotificationsOffered } from '@/database/queries/app/global';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observePushVerificationStatus } from '@/database/queries/system';
import { useNotificationStatus } from '@/hooks/use_notification_status';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { ALLOW, ONLY_IF_INSTALLED, SILENT_DEVICE } from '@/screens/settings/notifications/silent_device';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';

/**
 * A line that offers notifications to somebody whom the browser hasn't asked yet, or says that this browser shows them
 * only for installed apps. Once pressed or closed it stays away, and the settings tell the same.
 */
export function NotificationOffer() {
  const status = useNotificationStatus();
  return (status === 'denied' || status === 'unavailable') && <Offer canAsk={status === 'denied'} />;
}

function OfferView({ canAsk, isVisible }: { canAsk: boolean; isVisible: boolean }) {
  const { formatMessage } = useIntl();
  const { buttonBg, buttonColor } = useTheme();
  const accept = () => {
    if (canAsk) void Notifications.requestPermission();
    else Alert.alert(formatMessage(SILENT_DEVICE), formatMessage(ONLY_IF_INSTALLED));
    void storeNotificationsOffered();
  };
  return (
    <BannerStrip isVisible={isVisible} color={buttonBg} testID="notification_offer">
      <Pressable role="button" onPress={accept} style={dimsOnPress(styles.button)}>
        <Text numberOfLines={1} style={[styles.text, { color: buttonColor }]}>
          <GlimmarkIcon name="bell-outline" size={18} color={buttonColor} />
          {`  ${formatMessage(canAsk ? ALLOW : SILENT_DEVICE)}`}
        </Text>
      </Pressable>
      <Pressable
        role="button"
        aria-label={formatMessage({ id: t('section_notice.dismiss'), defaultMessage: 'Dismiss' })}
        onPress={storeNotificationsOffered}
        style={dimsOnPress()}
      >
        <TouchMargin size={12} />
        <GlimmarkIcon name="close" size={18} color={buttonColor} />
      </Pressable>
    </BannerStrip>
  );
}

const Offer = withObservables([], ({ database }) => ({
  isVisible: combineLatest([
    observeNotificationsOffered(),
    observeConfigBooleanValue(database, 'SendPushNotifications'),
    observePushVerificationStatus(database),
  ]).pipe(
    map(([wasOffered, sends, status]) => !wasOffered && sends && status !== PushProxy.PUSH_PROXY_STATUS_NOT_AVAILABLE),
    distinctUntilChanged(),
  ),
}))(OfferView);

const styles = StyleSheet.create({
  button: { flex: 1, justifyContent: 'center', height: '100%' },
  text: { ...typography('Body', 100, 'SemiBold'), textAlign: 'center' },
});
