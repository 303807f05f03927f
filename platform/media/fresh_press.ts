import { Alert } from '@platform/react_native/alert';
import { type PlatformTextId, platformText } from '@platform/text/texts';

/** False when the last press is too long ago for what browsers allow only shortly after one. */
export const hasFreshPress = () => navigator.userActivation?.isActive !== false;

/**
 * Browsers allow some things only shortly after a press. Where one is refused, a dialog that says what will happen asks
 * for another press, and the work is done within it.
 */
export async function withFreshPress<Result>(
  notice: PlatformTextId,
  button: PlatformTextId,
  work: () => Promise<Result>,
): Promise<Result> {
  try {
    return await work();
  } catch (error) {
    if (!(error instanceof DOMException) || error.name !== 'NotAllowedError') throw error;
    return new Promise((resolve, reject) => {
      Alert.alert('', platformText(notice), [
        { text: platformText('platform.cancel'), style: 'cancel', onPress: () => reject(error) },
        { text: platformText(button), onPress: () => resolve(work()) },
      ]);
    });
  }
}
