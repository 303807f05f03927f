/*
 * Shows how sending went: a picture and a sentence from `verdictOf`, then either the reports on
 * the people or advice to try again. Everything depends on whether there is a `result`, and the
 * footer chooses its buttons by the same test. The choice of what happens next is left to the
 * parent's callbacks.
 */
import { useIntl } from 'react-intl';
import { ScrollView, View } from 'react-native';
import { Button } from '@/components/Button';
import { FormattedText } from '@/components/formatted/FormattedText';
import { t } from '@/i18n/messages';
import type { Invitees, InviteResult } from '@/screens/invite/send_invites';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity, quietText } from '@/utils/theme/color';
import { SummaryReport } from './SummaryReport';
import { verdictOf } from './verdict';

interface Props {
  /** Undefined if sending has failed altogether. */
  result?: InviteResult;
  /**
   * An entry of the result has only a key and a reason. This map leads from the key to the user or
   * address, so it must still hold those who were reported.
   */
  selectedIds: Invitees;
  onClose: () => void;
  /**
   * Offered, like `onBack`, only without a result, whereas `onClose` is offered only with one.
   */
  onRetry: () => void;
  onBack: () => void;
}

/**
 * Stands in for the reports, as there are no entries to list when a request has failed.
 */
const ADVICE = {
  id: t('invite.send_error'),
  defaultMessage:
    'Something went wrong while trying to send invitations. Please check your network connection and try again.',
};

const BACK = { id: t('invite.summary.back'), defaultMessage: 'Go back' };
const RETRY = { id: t('invite.summary.try_again'), defaultMessage: 'Try again' };
const DONE = { id: t('invite.summary.done'), defaultMessage: 'Done' };

export function Summary(props: Props) {
  const { result, selectedIds } = props;
  const styles = getStyleSheet(useTheme());
  // Called without a result too, so `verdictOf` must have a picture and a sentence for that case.
  const { Picture, sentence, values } = verdictOf(result);
  // What may need attention comes first: doubtful, then refused, then sent. The footer is outside
  // the scroll view, so its buttons stay in view however long the reports are.
  return (
    <>
      <ScrollView contentContainerStyle={styles.middle} testID="invite.summary">
        <View style={styles.content}>
          <View style={styles.verdict}>
            <Picture />
            <FormattedText {...sentence} values={values} role="alert" style={styles.sentence} />
          </View>
          {result ? (
            <>
              <SummaryReport type="in_doubt" invites={result.inDoubt} selectedIds={selectedIds} />
              <SummaryReport type="not_sent" invites={result.notSent} selectedIds={selectedIds} />
              <SummaryReport type="sent" invites={result.sent} selectedIds={selectedIds} />
            </>
          ) : (
            <FormattedText {...ADVICE} style={styles.advice} />
          )}
        </View>
      </ScrollView>
      <Footer {...props} />
    </>
  );
}

/**
 * A result with refusals still counts as a result and leads to "Done" alone. Trying again is for a
 * send that gave no result at all.
 */
function Footer({ result, onBack, onClose, onRetry }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // `as const` keeps the type of `size` at 'lg' instead of widening it to any string.
  const look = { theme, size: 'lg', buttonContainerStyle: styles.button } as const;
  return (
    <View style={styles.footer}>
      {result ? (
        <Button {...look} text={formatMessage(DONE)} onPress={onClose} />
      ) : (
        <>
          <Button
            {...look}
            emphasis="tertiary"
            iconName="chevron-left"
            iconSize={24}
            text={formatMessage(BACK)}
            onPress={onBack}
          />
          <Button {...look} iconName="refresh" iconSize={24} text={formatMessage(RETRY)} onPress={onRetry} />
        </>
      )}
    </View>
  );
}

/**
 * `flexGrow` makes the content at least as high as the scroll view, so a short summary is centred
 * while a long one scrolls.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  middle: { alignItems: 'center', flexGrow: 1, justifyContent: 'center', padding: 20 },
  content: { gap: 16, maxWidth: 480, width: '100%' },
  verdict: { alignItems: 'center', gap: 20 },
  sentence: { ...typography('Heading', 700, 'SemiBold'), color: centerChannelColor, textAlign: 'center' },
  advice: { ...typography('Body', 200), color: quietText(centerChannelColor), textAlign: 'center' },
  footer: {
    borderTopColor: changeOpacity(centerChannelColor, 0.16),
    borderTopWidth: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: 8,
    justifyContent: 'center',
    padding: 20,
  },
  button: { flexGrow: 1, flexShrink: 1, maxWidth: 480 }, // one below the other if their labels don't fit into a row
}));
