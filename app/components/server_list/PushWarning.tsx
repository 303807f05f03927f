/*
 * Explains below a server's row why its notifications don't arrive, choosing between two messages
 * by the push status. It doesn't check whether a warning is due, so the caller must leave it out
 * for a verified server.
 */
import { FormattedText } from '@/components/formatted/FormattedText';
import { PushProxy } from '@/constants/push_proxy';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';

const IMPOSSIBLE = {
  id: t('server_list.push_proxy_error'),
  defaultMessage:
    'Notifications cannot be received from this server because of its configuration. Contact your system admin.',
};
const UNKNOWN = {
  id: t('server_list.push_proxy_unknown'),
  defaultMessage:
    'Notifications could not be received from this server because of its configuration. Log out and Log in again to retry.',
};

export function PushWarning({ status }: { status: string }) {
  const styles = getStyleSheet(useTheme());
  // Just one status counts as final. Any other value, even an unexpected one, gets the text that
  // suggests logging in again.
  const text = status === PushProxy.PUSH_PROXY_STATUS_NOT_AVAILABLE ? IMPOSSIBLE : UNKNOWN;
  return <FormattedText {...text} style={styles.warning} />;
}

const getStyleSheet = makeStyleSheetFromTheme(({ errorTextColor }) => ({
  warning: { ...typography('Body', 75), color: errorTextColor, marginBottom: 12 },
}));
