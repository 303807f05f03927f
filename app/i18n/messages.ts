import { createIntl, type IntlShape, MissingDataError, MissingTranslationError } from 'react-intl';
import { logError } from '@/utils/log';
import { getTranslations } from './catalogues';
import { DEFAULT_LOCALE, toIntlLocale } from './locale';

/** Marks a text in code as a message's id. */
export const t = <Id extends string>(id: Id) => id;

const formatters = new Map<string, IntlShape>();

/** The one formatter of a locale, for code outside the screens and for the screens' provider. */
export function getIntlShape(locale: string = DEFAULT_LOCALE): IntlShape {
  const messages = getTranslations(locale);
  const kept = formatters.get(locale);
  if (kept?.messages === messages) return kept;

  const formatter = createIntl({ locale: toIntlLocale(locale), messages, onError: logFault });
  formatters.set(locale, formatter);
  return formatter;
}

/** A message's text with its placeholders. Where it isn't translated: the default, else the English text. */
export function getLocalizedMessage(language: string, id: string, defaultMessage = '') {
  return getTranslations(language)[id] || defaultMessage || getTranslations('en')[id] || '';
}

/** The same with its placeholders filled, for callers without a formatter. Knows plain `{name}` only. */
export function getFilledMessage(language: string, id: string, values: Readonly<Record<string, string>>) {
  return getLocalizedMessage(language, id).replace(
    /\{(\w+)\}/g,
    (placeholder, name: string) => values[name] ?? placeholder,
  );
}

/** What isn't translated shows its default text, which is no fault. */
function logFault(error: Error) {
  if (error instanceof MissingTranslationError || error instanceof MissingDataError) return;
  logError('error formatting a message', error);
}
