import { getPageLanguage } from '@platform/text/texts';
import { Alert } from 'react-native';
import { getIntlShape, t } from '@/i18n/messages';

/** One for each open form in which somebody has entered something. */
const entries = new Set<symbol>();

/** Notes that closing a form would throw away what was entered. Returns a function that ends this. */
export function holdEntry(): () => void {
  const entry = Symbol();
  entries.add(entry);
  return () => void entries.delete(entry);
}

/** Call it before something uninvited closes all forms. Asks whether it may, if that would throw anything away. */
export async function mayCloseForms(): Promise<boolean> {
  if (!entries.size) return true;
  const { formatMessage } = getIntlShape(getPageLanguage());
  return new Promise((resolve) => {
    Alert.alert(formatMessage(QUESTION), undefined, [
      { text: formatMessage(CANCEL), style: 'cancel', onPress: () => resolve(false) },
      { text: formatMessage(DISCARD), style: 'destructive', onPress: () => resolve(true) },
    ]);
  });
}

const QUESTION = { id: t('unsaved_entries.question'), defaultMessage: 'Discard what you have entered?' };
const CANCEL = { id: t('mobile.post.cancel'), defaultMessage: 'Cancel' };
const DISCARD = { id: t('unsaved_entries.discard'), defaultMessage: 'Discard' };
