import { restartApp } from '@platform/device/window_pause';
import { storeLog } from '@platform/files/log_files';
import { ErrorUtils } from '@platform/react_native/error_utils';
import { Alert } from 'react-native';
import { leaveAnyCall } from '@/calls/calls';
import { isDamage } from '@/database/manager/trouble';
import { DEFAULT_LOCALE } from '@/i18n/locale';
import { getLocalizedMessage, t } from '@/i18n/messages';
import { dismissAllModals, dismissAllOverlays } from '@/navigation/navigation';
import { logWarning } from '@/utils/log';
import { captureUncaughtException, initializeSentry } from './crash_reports';

/** Handles every error that nobody caught. */
class ErrorHandler {
  /** Whether the alert is open. Further errors don't open another one. */
  #isTold = false;

  initializeErrorHandling(): void {
    void initializeSentry();
    if (!__DEV__) ErrorUtils.setGlobalHandler(this.errorHandler);
  }

  errorHandler = (error: unknown, isFatal: boolean): void => {
    logWarning('Handling an uncaught error', error, { isFatal });
    if (isFatal) void storeLog();
    if (isFatal) void captureUncaughtException(error, { isFatal });
    if (isFatal && error instanceof Error && !isDamage(error)) this.#offerRelaunch(error);
  };

  #offerRelaunch({ message, stack }: Error) {
    if (this.#isTold) return;
    this.#isTold = true;
    leaveAnyCall(); // the alert covers the buttons that mute and hang up
    const description = getLocalizedMessage(DEFAULT_LOCALE, t('mobile.error_handler.description'));
    Alert.alert(
      getLocalizedMessage(DEFAULT_LOCALE, t('mobile.error_handler.title')),
      [description, message, stack].join('\n\n'),
      [{ text: getLocalizedMessage(DEFAULT_LOCALE, t('mobile.error_handler.button')), onPress: this.#relaunch }],
      { cancelable: false },
    );
  }

  #relaunch = async () => {
    this.#isTold = false;
    await dismissAllModals();
    await dismissAllOverlays();
    restartApp(); // a screen that failed while it was drawn would stay empty
  };
}

export const ErrorHandlerSingleton = new ErrorHandler();
