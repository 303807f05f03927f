/**
 * The platform's own texts. Their translations are in the app's catalogues: the app hands over that of the language on
 * screen.
 */

/** English texts, by the ids that they have in catalogues. */
export const ENGLISH_TEXTS = {
  'platform.back': 'Back',
  'platform.cancel': 'Cancel',
  'platform.closed': 'The app is closed.',
  'platform.closed.open_again': 'Open again',
  'platform.confirm.camera': 'The camera will open.',
  'platform.confirm.continue': 'Continue',
  'platform.confirm.copy': 'The text is ready to be copied.',
  'platform.confirm.copy.button': 'Copy',
  'platform.confirm.files': 'A list of your files will open.',
  'platform.confirm.share': 'A list of apps to share with will open.',
  'platform.confirm.share.button': 'Share',
  'platform.confirm.sign_in': 'The sign-in page will open in a new window.',
  'platform.confirm.sign_in.button': 'Sign in',
  'platform.copied': 'Copied to clipboard',
  'platform.date': 'Date',
  'platform.ok': 'OK',
  'platform.refreshing': 'Refreshing',
  'platform.screen_lock': 'Set up a screen lock in the settings of your device, then come back.',
  'platform.site_settings': 'The browser keeps this setting beside the page’s address, under “Site settings”.',
  'platform.stuck': 'Check your connection and browser.', // stands in the page itself, for when no script comes
  'platform.time': 'Time',
};

export type PlatformTextId = keyof typeof ENGLISH_TEXTS;

let translations: Readonly<Record<string, string>> = {};

export const platformText = (id: PlatformTextId): string => translations[id] || ENGLISH_TEXTS[id];

/** The page's language, for code that makes texts outside of a screen. */
export const getPageLanguage = (): string => globalThis.document?.documentElement.lang || 'en';

/** The page's language also chooses a screen reader's voice, the heading font, and the forms of Chinese characters. */
export function setPageLanguage(tag: string, catalogue: Readonly<Record<string, string>>): void {
  translations = catalogue;
  if (document.documentElement.lang !== tag) document.documentElement.lang = tag;
}
