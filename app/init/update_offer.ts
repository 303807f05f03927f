import { isCodeMissing } from '@platform/device/load_patiently';
import { areScreensUnseen } from '@platform/navigation/whole_view';
import { isTyping } from '@platform/react_native/keyboard';
import { Alert } from 'react-native';
import { isInCall } from '@/calls/calls';
import { Screens } from '@/constants';
import { getIntlShape, t } from '@/i18n/messages';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';

const LOOK_MS = 1000;
const LOGIN_SCREENS: (string | undefined)[] = [Screens.LOGIN, Screens.MFA, Screens.SSO];

/** Starts the newest version that is ready. Undefined while none is offered. */
let startNewest: (() => void) | undefined;

/**
 * Offers a new version once the app has opened and nobody writes, logs in or calls: the question takes the keys, and
 * starting it ends a login or a call. A login whose code the host no longer has would wait for ever.
 */
export async function offerUpdate(startVersion: () => void) {
  const isOffered = startNewest !== undefined;
  startNewest = startVersion;
  if (isOffered) return;
  do await new Promise((resolve) => setTimeout(resolve, LOOK_MS));
  while (areScreensUnseen() || isInCall() || (isLoggingIn() ? !isCodeMissing() : isTyping()));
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

const isLoggingIn = () => LOGIN_SCREENS.includes(NavigationStoreSingleton.getVisibleScreen());
