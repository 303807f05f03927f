/** What links to channels and messages ask before they open. */
import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { t } from '@/i18n/messages';

/** Whoever may join a private channel without having been added is asked first. */
export const privateChannelJoinPrompt = (displayName: string, intl: IntlShape): Promise<{ join: boolean }> =>
  new Promise((resolve) => {
    const title = { id: t('permalink.show_dialog_warn.title'), defaultMessage: 'Join private channel' };
    const question = {
      id: t('permalink.show_dialog_warn.description'),
      defaultMessage:
        'You are about to join {channel} without explicitly being added by the Channel Admin. Are you sure you wish to join this private channel?',
    };
    const cancel = { id: t('permalink.show_dialog_warn.cancel'), defaultMessage: 'Cancel' };
    const join = { id: t('permalink.show_dialog_warn.join'), defaultMessage: 'Join' };
    Alert.alert(intl.formatMessage(title), intl.formatMessage(question, { channel: displayName }), [
      { text: intl.formatMessage(cancel), style: 'cancel', onPress: () => resolve({ join: false }) },
      { text: intl.formatMessage(join), onPress: () => resolve({ join: true }) },
    ]);
  });
