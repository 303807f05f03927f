/*
 * Puts a question before the removal of a participant. The function returns once the alert is
 * open, and the request leaves only when the confirming button is pressed. Its result then goes to
 * `alertFailedChange` with the title of the question.
 */
import { Alert } from '@platform/react_native/alert';
import type { IntlShape } from 'react-intl';
import { CallSubjects } from '@/calls/utils/alerts';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { alertFailedChange } from '@/utils/alerts';
import { hostRemove } from './requests';

/** Asks the host whether to remove a participant. If so, closes the sheet of host controls and removes them. */
export function removeFromCall(
  serverUrl: string,
  displayName: string,
  { channelId, sessionId, intl }: { channelId: string; sessionId: string; intl: IntlShape },
): void {
  const { formatMessage } = intl;
  // Stays a descriptor because `alertFailedChange` takes it in that form, while the alert needs
  // the formatted text.
  const title = { id: t('mobile.calls_remove_alert_title'), defaultMessage: 'Remove participant' };
  async function remove() {
    // Isn't awaited, so the request doesn't wait until the sheet has closed.
    void dismissBottomSheet();
    alertFailedChange(intl, await hostRemove(serverUrl, channelId, sessionId), title);
  }
  const question = {
    id: t('mobile.calls_remove_alert_body'),
    defaultMessage: 'Are you sure you want to remove {displayName} from the call? ',
  };
  const cancel = formatMessage({ id: t('mobile.post.cancel'), defaultMessage: 'Cancel' });
  const confirm = formatMessage({ id: t('mobile.calls_remove'), defaultMessage: 'Remove' });
  // Cancel has no handler: the sheet stays open and nothing is sent.
  const answers = [
    { text: cancel, style: 'cancel' as const },
    { text: confirm, style: 'destructive' as const, onPress: remove },
  ];
  Alert.alert(formatMessage(title), formatMessage(question, { displayName }), answers, {
    subject: CallSubjects.REMOVE,
  });
}
