const SUPPORTED_LOCALES = [
  'bg',
  'de',
  'en',
  'en-AU',
  'es',
  'fa',
  'fr',
  'hu',
  'it',
  'ja',
  'ko',
  'nl',
  'pl',
  'pt-BR',
  'ro',
  'ru',
  'sv',
  'tr',
  'uk',
  'vi',
  'zh-CN',
  'zh-TW',
] as const;

export type Locale = (typeof SUPPORTED_LOCALES)[number];

/** The device's language, fixed until the next start. */
export const DEFAULT_LOCALE = getLocaleFromLanguage(globalThis.navigator?.languages?.[0] ?? 'en');

/** The supported locale that fits a language tag best. English if none does. */
export function getLocaleFromLanguage(language: string): Locale {
  return findSupported(language) ?? findSupported(languagePart(language)) ?? 'en';
}

export const isRightToLeft = (locale: string) => getLocaleFromLanguage(locale) === 'fa';

/** A tag that `Intl` accepts. A user's locale is free text on the server, and `Intl` throws for "es_MX". */
export function toIntlLocale(locale: string) {
  try {
    return Intl.getCanonicalLocales(locale)[0] ?? DEFAULT_LOCALE;
  } catch {
    return getLocaleFromLanguage(locale);
  }
}

function findSupported(tag: string) {
  return SUPPORTED_LOCALES.find((locale) => locale === tag);
}

function languagePart(tag: string) {
  return tag.replace(/-.*/, '');
}
