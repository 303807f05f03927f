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

/**
 * Measures how long nobody could see the app. After a long absence it calls `cover` as soon as anything of the app shows:
 * an iPhone also shows apps that aren't in front, for example while one swipes between them.
 */
export class Absence {
  readonly #cover: () => unknown;
  #since?: number;
  #longest = 0;

  constructor(cover: () => unknown) {
    this.#cover = cover;
  }

  /** Needs every state of the app. Once it is in front, gives the milliseconds of the longest absence since it last was. */
  follow(state: AppStateStatus) {
    if (state === 'background') {
      this.#since = Date.now();
      return 0;
    }
    if (this.#since !== undefined) this.#longest = Math.max(this.#longest, Date.now() - this.#since);
    this.#since = undefined;
    const away = this.#longest;
    if (away >= LOCK_AFTER) this.#cover();
    if (state !== 'active') return 0;
    this.#longest = 0;
    return away;
  }
}
