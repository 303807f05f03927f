/*
 * Shows a progress bar while a share is being sent and a red panel once it has failed; otherwise
 * it renders nothing. Both come from the shared state, where a failure takes precedence over
 * progress. The panel turns the error into a readable reason, with one common text for a server
 * that can't be reached.
 */
import { displayName } from '@platform/device/application';
import { ConnectionError } from '@platform/http/connection_error';
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { ProgressBar } from '@/components/file/ProgressBar';
import { FormattedText } from '@/components/formatted/FormattedText';
import { COLUMN } from '@/constants/view';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { getErrorMessage, isNetworkFailure } from '@/utils/server/client_error';
import { changeOpacity } from '@/utils/theme/color';
import { SIDE_MARGIN } from './layout';
import { useShareExtensionState } from './state';

/**
 * The placeholders must keep their names, because `Failure` fills in `applicationName` and
 * `reason` by them.
 */
export const errorScreenMessages = {
  label: { id: t('share_extension.error_screen.label'), defaultMessage: 'An error occurred' },
  description: {
    id: t('share_extension.error_screen.description'),
    defaultMessage: 'There was an error when attempting to share the content to {applicationName}.',
  },
  reason: { id: t('share_extension.error_screen.reason'), defaultMessage: 'Reason: {reason}' },
};

const SENDING = { id: t('share_extension.sending'), defaultMessage: 'Sending' };
/**
 * Takes the place of the error's own message when the connection failed.
 */
const UNREACHABLE = { id: t('share_extension.unreachable'), defaultMessage: 'The server can’t be reached.' };

/** How far the share has come, or why it didn't arrive. */
export function SendingState() {
  const theme = useTheme();
  const { formatMessage } = useIntl();
  // Two selectors that each return a single value, so neither builds a new object on each call.
  const progress = useShareExtensionState((state) => state.progress);
  const failure = useShareExtensionState((state) => state.failure);
  // Checked before the progress, so a failure is shown even if a progress is still set.
  if (failure) return <Failure error={failure} />;
  // Compared with undefined because 0 is a valid progress: a share that has just begun must show
  // an empty bar, not nothing.
  if (progress === undefined) return null;
  return (
    <View style={getStyleSheet(theme).progress}>
      <ProgressBar color={theme.buttonBg} label={formatMessage(SENDING)} progress={progress} />
    </View>
  );
}

/**
 * The reason may come from a server and be of any length, so it is cut after four lines to leave
 * room for the content below.
 */
function Failure({ error }: { error: Error }) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const intl = useIntl();
  // Either test is enough: the platform's own error class, or what `isNetworkFailure` recognizes.
  // Other errors go through `getErrorMessage`.
  const isUnreachable = error instanceof ConnectionError || isNetworkFailure(error);
  const reason = isUnreachable ? intl.formatMessage(UNREACHABLE) : getErrorMessage(error, intl);
  const { label, description } = errorScreenMessages;
  return (
    <View role="alert" style={styles.failure}>
      <View style={styles.row}>
        <GlimmarkIcon color={theme.errorTextColor} name="alert-outline" size={20} />
        <View style={styles.texts}>
          <FormattedText {...label} style={styles.label} />
          <FormattedText {...description} style={styles.text} values={{ applicationName: displayName }} />
          <FormattedText {...errorScreenMessages.reason} numberOfLines={4} style={styles.text} values={{ reason }} />
        </View>
      </View>
    </View>
  );
}

/**
 * The failure panel, unlike the bar, is part of the layout and pushes the content down. Its tint
 * belongs to the outer view, while the column's limits apply to the row inside.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, errorTextColor }) => ({
  // The bar is placed right under the header and takes no room from the content.
  progress: { left: 0, position: 'absolute', right: 0, top: -10, zIndex: 1 },
  failure: { backgroundColor: changeOpacity(errorTextColor, 0.08) },
  row: { ...COLUMN, flexDirection: 'row', gap: 12, paddingHorizontal: SIDE_MARGIN, paddingVertical: 12 },
  texts: { flex: 1, gap: 2 },
  label: { ...typography('Body', 100, 'SemiBold'), color: errorTextColor },
  text: { ...typography('Body', 75), color: centerChannelColor },
}));
