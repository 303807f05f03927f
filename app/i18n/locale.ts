import { chunks } from './catalogue/chunks';

/** The locales that the app has texts for, each by its own name. */
export const SUPPORTED_LOCALES: Readonly<Record<string, string>> = Object.fromEntries(
  ['./en.json', ...Object.keys(chunks)]
    .map((path) => path.slice('./'.length, -'.json'.length))
    .map((locale) => [locale, locale]),
);

/** The device's language, fixed until the next start. */
export const DEFAULT_LOCALE = getLocaleFromLanguage(globalThis.navigator?.languages?.[0] ?? 'en');

/** The locale whose catalogue fits a language tag best. English if none does. */
export function getLocaleFromLanguage(language: string): string {
  return [language, language.replace(/-.*/, '')].find(hasCatalogue) ?? 'en';
}

/** Whether the texts that the app shows for a language tag run from right to left. */
export const isRightToLeft = (language: string): boolean => RIGHT_TO_LEFT.test(getLocaleFromLanguage(language));

/** Languages. `Intl` would tell their scripts, but a phone takes 10 ms to load what it needs for that. */
const RIGHT_TO_LEFT = /^(ar|ckb|dv|fa|he|ps|sd|ug|ur|yi)\b/;

/** A tag that `Intl` accepts. A user's locale is free text on the server, and `Intl` throws for "es_MX". */
export function toIntlLocale(locale: string) {
  try {
    return Intl.getCanonicalLocales(locale)[0] ?? DEFAULT_LOCALE;
  } catch {
    return getLocaleFromLanguage(locale);
  }
}

function hasCatalogue(locale: string) {
  return Object.hasOwn(SUPPORTED_LOCALES, locale);
}
