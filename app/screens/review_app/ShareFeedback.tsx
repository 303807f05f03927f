/*
 * Fills a `PromptCard` with a request for feedback: a refusal only closes it, while consent runs
 * `giveFeedback` once the card is gone.
 */
import { goToNPSChannel } from '@/actions/remote/direct_channel';
import { giveFeedbackAction } from '@/actions/remote/nps';
import { ShareFeedbackIllustration } from '@/components/illustrations/ShareFeedbackIllustration';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { PromptCard } from './PromptCard';

/** Asks for feedback, and opens the direct message with the server's survey bot. */
export function ShareFeedback({ componentId }: { componentId: string }) {
  const serverUrl = useServerUrl();
  async function giveFeedback() {
    // Awaited so that the feedback action starts only when the attempt to open the channel is
    // over.
    await goToNPSChannel(serverUrl);
    // Nothing here needs the result, so the action isn't waited for.
    void giveFeedbackAction(serverUrl);
  }
  return (
    <PromptCard
      componentId={componentId}
      illustration={<ShareFeedbackIllustration theme={useTheme()} />}
      title={{ id: t('share_feedback.title'), defaultMessage: 'Would you share your feedback?' }}
      subtitle={{
        id: t('share_feedback.subtitle'),
        defaultMessage: "We'd love to hear how we can make your experience better.",
      }}
      no={{ text: { id: t('share_feedback.button.no'), defaultMessage: 'No, thanks' } }}
      yes={{ text: { id: t('share_feedback.button.yes'), defaultMessage: 'Yes' }, followUp: giveFeedback }}
    />
  );
}
