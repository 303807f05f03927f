/*
 * Fills a `PromptCard` with the question whether the user likes the app, and decides where each
 * answer leads. The good answer requests a store review; the other opens the feedback prompt,
 * provided the server has NPS enabled. However the card is closed, the time of asking is stored
 * through `onClose`. Users who were asked before also get a button below the answers that ends the
 * asking.
 */
import { StoreReview } from '@platform/device/store_review';
import { useIntl } from 'react-intl';
import { Alert, Pressable } from 'react-native';
import { storeDontAskForReview, storeLastAskForReview } from '@/actions/local/global';
import { isNPSEnabled } from '@/actions/remote/nps';
import { FormattedText } from '@/components/formatted/FormattedText';
import { TouchMargin } from '@/components/TouchMargin';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { showShareFeedbackOverlay } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { PromptCard } from './PromptCard';
import { ReviewAppIllustration } from './ReviewAppIllustration';

/** Asks the user to review the app in the store. Those who don't like it are asked for feedback instead. */
export function ReviewApp({ componentId, hasAskedBefore }: { componentId: string; hasAskedBefore: boolean }) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const serverUrl = useServerUrl();

  // Runs when the card is already gone, so a failure is told in an alert. The closure still holds
  // `formatMessage`, which keeps the alert in the user's language.
  const openReview = () =>
    StoreReview.request().catch(() =>
      Alert.alert(
        formatMessage({ id: t('rate.error.title'), defaultMessage: 'Error' }),
        formatMessage({
          id: t('rate.error.text'),
          defaultMessage: 'There has been an error while opening the review modal.',
        }),
      ),
    );
  // The server is asked only after the answer was pressed. Where NPS is off, nothing more appears.
  const inviteFeedback = async () => (await isNPSEnabled(serverUrl)) && showShareFeedbackOverlay();

  return (
    <PromptCard
      componentId={componentId}
      illustration={<ReviewAppIllustration theme={theme} />}
      title={{ id: t('rate.title'), defaultMessage: 'Enjoying Tavelune?' }}
      subtitle={{ id: t('rate.subtitle'), defaultMessage: 'Let us know what you think.' }}
      no={{ text: { id: t('rate.button.needs_work'), defaultMessage: 'Needs work' }, followUp: inviteFeedback }}
      yes={{ text: { id: t('rate.button.yes'), defaultMessage: 'Love it!' }, followUp: openReview }}
      onClose={() => void storeLastAskForReview()}
      renderFooter={(close) => hasAskedBefore && <DontAskAgain close={close} />}
    />
  );
}

/**
 * Closes by the card's own `close`, so `onClose` runs here too and both facts are stored: that the
 * user was asked, and that they don't want to be asked again.
 */
function DontAskAgain({ close }: { close: () => void }) {
  const style = { ...typography('Body', 75, 'SemiBold'), color: useTheme().buttonBg };
  function onPress() {
    void storeDontAskForReview();
    // Called without a follow-up, so neither the store nor the feedback prompt opens.
    close();
  }
  return (
    <Pressable role="button" onPress={onPress} style={{ marginTop: 24 }}>
      <TouchMargin size={14} />
      <FormattedText id={t('rate.dont_ask_again')} defaultMessage="Don't ask me again" style={style} />
    </Pressable>
  );
}
