import { Alert } from 'react-native';
import { isInCall } from '@/calls/calls';
import { getIntlShape, t } from '@/i18n/messages';

const LOOK_MS = 1000;

/** Starts the newest version that is ready. Undefined while none is offered. */
let startNewest: (() => void) | undefined;

/** Offers a new version once nobody writes or calls: the question takes the keys, and starting it ends a call. */
export async function offerUpdate(startVersion: () => void) {
  const isOffered = startNewest !== undefined;
  startNewest = startVersion;
  if (isOffered) return;
  while (isWriting() || isInCall()) await new Promise((resolve) => setTimeout(resolve, LOOK_MS));
  const answer = (isWanted: boolean) => () => {
    const start = startNewest;
    startNewest = undefined;
    if (isWanted) start?.();
  };
  const { formatMessage } = getIntlShape(document.documentElement.lang);
  Alert.alert(formatMessage({ id: t('mobile.update.ready'), defaultMessage: 'A new version is ready' }), undefined, [
    {
      text: formatMessage({ id: t('mobile.update.later'), defaultMessage: 'Later' }),
      style: 'cancel',
      onPress: answer(false),
    },
    { text: formatMessage({ id: t('mobile.update.start'), defaultMessage: 'Start it' }), onPress: answer(true) },
  ]);
}

const isWriting = () => document.activeElement?.matches('input, textarea') ?? false;
