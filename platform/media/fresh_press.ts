import { Alert } from '@platform/react_native/alert';
import { type PlatformTextId, platformText } from '@platform/text/texts';

/**
 * Browsers allow some things only shortly after a press. False when the last one is too long ago for them:
 * https://developer.mozilla.org/en-US/docs/Web/API/UserActivation/isActive
 */
export const hasFreshPress = () => navigator.userActivation?.isActive !== false;

/**
 * Does work that needs a fresh press. If the browser refuses, a dialog says what will happen and asks for another
 * press, within which the work is done. Fails with an "AbortError" if the user cancels the dialog.
 */
export async function withFreshPress<Result>(
  notice: string,
  button: PlatformTextId,
  work: () => Promise<Result>,
): Promise<Result> {
  try {
    return await work();
  } catch (error) {
    if (!(error instanceof DOMException) || error.name !== 'NotAllowedError') throw error;
    return new Promise((resolve, reject) => {
      const cancel = () => reject(new DOMException('The user cancelled', 'AbortError'));
      Alert.alert('', notice, [
        { text: platformText('platform.cancel'), style: 'cancel', onPress: cancel },
        { text: platformText(button), onPress: () => resolve(work()) },
      ]);
    });
  }
}

/** Whether something failed only because the user cancelled it. */
export const isCancelled = (error: unknown) => error instanceof DOMException && error.name === 'AbortError';
