import { chunks } from './catalogue/chunks';

/** The device's language, fixed until the next start. */
export const DEFAULT_LOCALE = getLocaleFromLanguage(globalThis.navigator?.languages?.[0] ?? 'en');

/** The locale whose catalogue fits a language tag best. English if none does. */
export function getLocaleFromLanguage(language: string): string {
  return [language, language.replace(/-.*/, '')].find(hasCatalogue) ?? 'en';
}

/** Whether the texts that the app shows for a language tag run from right to left. */
export function isRightToLeft(language: string): boolean {
  const { script = '' } = new Intl.Locale(getLocaleFromLanguage(language)).maximize();
  return RIGHT_TO_LEFT.includes(script);
}

/** Scripts. `Intl` itself tells the direction only in newer browsers. */
const RIGHT_TO_LEFT = ['Adlm', 'Arab', 'Hebr', 'Nkoo', 'Rohg', 'Syrc', 'Thaa'];

/** A tag that `Intl` accepts. A user's locale is free text on the server, and `Intl` throws for "es_MX". */
export function toIntlLocale(locale: string) {
  try {
    return Intl.getCanonicalLocales(locale)[0] ?? DEFAULT_LOCALE;
  } catch {
    return getLocaleFromLanguage(locale);
  }
}

function hasCatalogue(locale: string) {
  return `./${locale}.json` in chunks;
}
