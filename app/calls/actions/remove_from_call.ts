import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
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
  async function remove() {
    void dismissBottomSheet();
    alertFailedChange(intl, await hostRemove(serverUrl, channelId, sessionId));
  }
  const { formatMessage } = intl;
  const title = { id: t('mobile.calls_remove_alert_title'), defaultMessage: 'Remove participant' };
  const question = {
    id: t('mobile.calls_remove_alert_body'),
    defaultMessage: 'Are you sure you want to remove {displayName} from the call? ',
  };
  Alert.alert(formatMessage(title), formatMessage(question, { displayName }), [
    { text: formatMessage({ id: t('mobile.post.cancel'), defaultMessage: 'Cancel' }), style: 'cancel' },
    {
      text: formatMessage({ id: t('mobile.calls_remove'), defaultMessage: 'Remove' }),
      style: 'destructive',
      onPress: remove,
    },
  ]);
}
