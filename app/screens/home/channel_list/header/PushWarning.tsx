/*
 * Shows a warning sign beside the server's name, depending on the push status it is given. It
 * keeps no state, so it goes away as soon as a verified status comes in.
 */
import { useIntl } from 'react-intl';
import { Pressable } from 'react-native';
import { alertPushProxyError, alertPushProxyUnknown } from '@/actions/remote/push_proxy';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { PushProxy } from '@/constants';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';

/** Shown unless the server is known to send push notifications. A press explains the problem. */
export function PushWarning({ status }: { status: string }) {
  const intl = useIntl();
  const theme = useTheme();
  // The hooks stand above this return because their order must not depend on the status.
  if (status === PushProxy.PUSH_PROXY_STATUS_VERIFIED) return null;
  // Any status other than verified and not available, an unexpected one included, gets the
  // explanation for the unknown case.
  const explain = status === PushProxy.PUSH_PROXY_STATUS_NOT_AVAILABLE ? alertPushProxyError : alertPushProxyUnknown;
  const label = {
    id: t('alert.push_proxy_error.title'),
    defaultMessage: 'Notifications cannot be received from this server',
  };
  return (
    <Pressable
      role="button"
      aria-label={intl.formatMessage(label)}
      onPress={() => explain(intl)}
      style={dimsOnPress({ marginLeft: 4 })}
      testID="channel_list_header.push_alert"
    >
      <TouchMargin size={{ top: 8, bottom: 12, left: 12, right: 12 }} />
      <GlimmarkIcon name="alert-outline" size={14} color={theme.errorTextColor} />
    </Pressable>
  );
}
