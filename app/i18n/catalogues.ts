import { logError } from '@/utils/log';
import { chunks } from './catalogue/chunks';
import english from './catalogue/en.json';
import { getLocaleFromLanguage, type Locale } from './locale';

/** From message id to ICU text. An empty text isn't translated yet. */
export type MessageCatalogue = Readonly<Record<string, string>>;

const catalogues = new Map<Locale, MessageCatalogue>();

/**
 * The catalogue for a language tag, at once. A language that isn't loaded yet reads as English until it is: await
 * `loadTranslation` before showing anything in it.
 */
export function getTranslations(language: string): MessageCatalogue {
  const locale = getLocaleFromLanguage(language);
  if (!catalogues.has(locale)) {
    catalogues.set(locale, english);
    loadTranslation(locale);
  }
  return catalogues.get(locale) ?? english;
}

/** Of the catalogue that shows for a language tag. */
export const getSpokenLocale = (language: string): Locale =>
  getTranslations(language) === english ? 'en' : getLocaleFromLanguage(language);

/** Makes the catalogue for a language tag ready. Gives the English one where there is none or it can't be fetched. */
export async function loadTranslation(language: string): Promise<MessageCatalogue> {
  const locale = getLocaleFromLanguage(language);
  try {
    const catalogue = (await chunks[`./${locale}.json`]?.()) ?? english;
    catalogues.set(locale, catalogue);
    return catalogue;
  } catch (error) {
    logError('NO Translation found', error);
    return english;
  }
}
