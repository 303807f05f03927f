import { logError } from '@/utils/log';
import { chunks } from './catalogue/chunks';
import english from './catalogue/en.json';
import { getLocaleFromLanguage, isRightToLeft } from './locale';

/** Texts in ICU message syntax, by message id. The text of a message that isn't translated yet is empty. */
export type MessageCatalogue = Readonly<Record<string, string>>;

const catalogues = new Map<string, MessageCatalogue>();

/**
 * Gives the catalogue for a language tag without waiting. While it is still being loaded, that is the English one:
 * await `loadTranslation` before showing anything in the language.
 */
export function getTranslations(language: string): MessageCatalogue {
  const locale = getLocaleFromLanguage(language);
  if (!catalogues.has(locale)) {
    catalogues.set(locale, english);
    loadTranslation(locale);
  }
  return catalogues.get(locale) ?? english;
}

/** The locale of the catalogue that `getTranslations` gives now: "en" while another one is still being loaded. */
export const getSpokenLocale = (language: string): string =>
  getTranslations(language) === english ? 'en' : getLocaleFromLanguage(language);

/** Loads the catalogue for a language tag. Gives the English one if there is none or it can't be fetched. */
export async function loadTranslation(language: string): Promise<MessageCatalogue> {
  const locale = getLocaleFromLanguage(language);
  try {
    const loaded = (await chunks[`./${locale}.json`]?.()) ?? english;
    const catalogue = isRightToLeft(locale) ? isolateMentions(loaded) : loaded;
    catalogues.set(locale, catalogue);
    return catalogue;
  } catch (error) {
    logError('NO Translation found', error);
    return english;
  }
}

/** Puts marks around "@all" and the like. Without them, "@" would stand behind the word in a right-to-left text. */
const isolateMentions = (catalogue: MessageCatalogue): MessageCatalogue =>
  Object.fromEntries(Object.entries(catalogue).map(([id, text]) => [id, text.replace(/@\w+/g, '\u2066$&\u2069')]));
