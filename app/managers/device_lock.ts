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

/** By up to so many milliseconds, devices correct their clocks on their own. */
const CORRECTION = toMilliseconds({ seconds: 10 });

let moments = 0;

/** A moment from which the lock's time counts. It stays right when the device's clock is set later. */
export class Moment {
  /** Is larger for a later moment. */
  readonly order = ++moments;
  readonly #time = Date.now();
  readonly #pageTime = performance.now();

  /**
   * The milliseconds since this moment. If the clock was put back since, nobody knows the age, since the page's own
   * time may stand still while the device sleeps: it then counts as endless.
   */
  get age(): number {
    const age = Date.now() - this.#time;
    return age + CORRECTION < performance.now() - this.#pageTime ? Number.POSITIVE_INFINITY : age;
  }
}

/**
 * Measures how long nobody could see the app. After a long absence it calls `cover` as soon as anything of the app shows:
 * an iPhone also shows apps that aren't in front, for example while one swipes between them.
 */
export class Absence {
  readonly #cover: () => unknown;
  #since?: Moment;
  #longest = 0;

  constructor(cover: () => unknown) {
    this.#cover = cover;
  }

  /**
   * Must be called with every state of the app. When the app comes to the front, gives the milliseconds of the longest
   * absence since it was last there.
   */
  follow(state: AppStateStatus) {
    if (state === 'background') {
      this.#since = new Moment();
      return 0;
    }
    this.#longest = Math.max(this.#longest, this.#since?.age ?? 0);
    this.#since = undefined;
    const away = this.#longest;
    if (away >= LOCK_AFTER) this.#cover();
    if (state !== 'active') return 0;
    this.#longest = 0;
    return away;
  }

  /** Must be called when the owner has opened the lock: earlier absences then no longer count. */
  startAnew() {
    this.#longest = 0;
    this.#since &&= new Moment();
  }
}
