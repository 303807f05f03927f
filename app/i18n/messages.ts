import { getDeviceOffsets } from '@platform/device/clock';
import {
  createIntl,
  type IntlShape,
  InvalidConfigError,
  type MessageDescriptor,
  MissingDataError,
  MissingTranslationError,
} from 'react-intl';
import { logError } from '@/utils/log';
import { getSpokenLocale, getTranslations } from './catalogues';
import { DEFAULT_LOCALE, toIntlLocale } from './locale';
import { withNamesApart } from './names_apart';

/** Gives the id back. `own_texts.test.ts` finds message ids in the code by this call. */
export const t = <Id extends string>(id: Id) => id;

const formatters = new Map<string, IntlShape>();

/**
 * The formatter of a locale. `LocaleProvider` hands it to the screens; other code calls this. It is another one after
 * the device has come to another time zone, so that all that shows a time is drawn again.
 */
export function getIntlShape(locale: string = DEFAULT_LOCALE): IntlShape {
  const messages = getTranslations(locale);
  const key = `${locale} ${getDeviceOffsets()}`;
  const kept = formatters.get(key);
  if (kept?.messages === messages) return kept;

  // English is what it takes without a locale. For any other it has the browser look through all that it knows, which
  // takes a phone 20 ms.
  const tag = localeOfTexts(locale);
  const formatter = createIntl({ locale: tag === 'en' ? '' : toIntlLocale(tag), messages, onError: logFault });
  const formatMessage = formatter.formatMessage as (message: MessageDescriptor, ...rest: unknown[]) => string;
  formatter.formatMessage = ((message: MessageDescriptor, values?: object, ...rest: unknown[]) => {
    const text = messages[message.id ?? ''] || message.defaultMessage;
    return typeof text === 'string' && !SYNTAX.test(text)
      ? text
      : formatMessage(message, withNamesApart(values, locale), ...rest);
  }) as IntlShape['formatMessage'];
  formatters.set(key, formatter);
  return formatter;
}

/** Dates and numbers are of the language of the texts, which may be English for want of others, and of its region. */
function localeOfTexts(locale: string) {
  const spoken = getSpokenLocale(locale);
  return locale.startsWith(spoken) ? locale : spoken;
}

/** Finds what makes a message more than its words. All others are given as they stand, at a fraction of the work. */
const SYNTAX = /[{}<>]|''/;

/** The text of a message, placeholders unfilled. If untranslated, it is `defaultMessage`, else the English text. */
export function getLocalizedMessage(language: string, id: string, defaultMessage = '') {
  return getTranslations(language)[id] || defaultMessage || getTranslations('en')[id] || '';
}

/** Like `getLocalizedMessage`, with the placeholders filled. Knows plain `{name}` placeholders only, no plurals. */
export function getFilledMessage(language: string, id: string, values: Readonly<Record<string, string>>) {
  const shown: Readonly<Record<string, string>> = withNamesApart(values, language);
  return getLocalizedMessage(language, id).replace(
    /\{(\w+)\}/g,
    (placeholder, name: string) => shown[name] ?? placeholder,
  );
}

/** Errors that change nothing: a message without a translation shows its default text. */
const HARMLESS = [MissingTranslationError, MissingDataError, InvalidConfigError];

function logFault(error: Error) {
  if (HARMLESS.some((kind) => error instanceof kind)) return;
  logError('error formatting a message', error);
}
