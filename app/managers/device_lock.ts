/** What the lock of the whole app (`ManagedApp`) and those of single servers (`SecurityManager`) have in common. */
import { Platform } from '@platform/react_native/platform';
import type { AlertButton, AppStateStatus } from 'react-native';
import { toMilliseconds } from '@/constants/duration';
import { DEFAULT_LOCALE } from '@/i18n/locale';
import { getFilledMessage, t } from '@/i18n/messages';

/** After so many milliseconds in the background, the person has to open the device's lock again. */
export const LOCK_AFTER = toMilliseconds({ minutes: 5 });
export const DEFAULT_VENDOR = 'Vorlinde';

/** `vendor` fills the text's placeholder. */
export const lockText = (id: string, vendor = DEFAULT_VENDOR) => getFilledMessage(DEFAULT_LOCALE, id, { vendor });

export const blockedBy = (vendor?: string) => lockText(t('mobile.managed.blocked_by'), vendor);

/** Without `vendor` the text names the app. */
export function notSecuredText(vendor?: string) {
  const isIPhone = Platform.OS === 'ios';
  if (vendor) {
    const id = isIPhone ? t('mobile.managed.not_secured.ios.vendor') : t('mobile.managed.not_secured.android.vendor');
    return lockText(id, vendor);
  }
  return lockText(isIPhone ? t('mobile.managed.not_secured.ios') : t('mobile.managed.not_secured.android'));
}

/** A button for opening the device's settings. On an iPhone there is none, since apps can't open them there. */
export const settingsButtons = (onPress: () => void): AlertButton[] =>
  Platform.OS === 'ios' ? [] : [{ text: lockText(t('mobile.managed.settings')), onPress }];

/** Measures how long the app is in the background. */
export class Absence {
  #since?: number;

  /** Needs every state of the app. Gives the milliseconds of an absence that ends with this one, otherwise 0. */
  follow(state: AppStateStatus) {
    if (state === 'background') this.#since = Date.now();
    if (state !== 'active' || this.#since === undefined) return 0;
    const duration = Date.now() - this.#since;
    this.#since = undefined;
    return duration;
  }
}
