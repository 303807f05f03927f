/*
 * Follows a text from catalogue to formatter while the catalogue is absent, loaded, partly blank
 * or impossible to fetch. German and French are replaced, whereas English is the real catalogue.
 * Loaded catalogues and formatters stay in maps of their modules from test to test, so the first
 * test has to run before any other loads German.
 */
import { createIntl } from 'react-intl';
import { beforeEach, expect, test, vi } from 'vitest';
import { setLogSink } from '@/utils/log';
import { getTranslations, loadTranslation } from './catalogues';
import { getFilledMessage, getIntlShape, getLocalizedMessage } from './messages';

/**
 * The blank texts count as untranslated and bring the fallbacks into play.
 */
const german = { 'account.logout': 'Abmelden', 'account.logout_from': '', 'account.settings': '' };

// Vitest moves this call above `german`. That works because the constant is read only when the
// chunk is fetched.
vi.mock('./catalogue/chunks', () => ({
  chunks: {
    './de.json': async () => german,
    './fr.json': () => Promise.reject(new Error('offline')),
  },
}));

const log = vi.fn();

beforeEach(() => {
  log.mockClear();
  setLogSink(log);
  // Vitest runs a function returned by `beforeEach` after the test.
  return () => setLogSink();
});

test('a language reads as English until its catalogue is there, and its formatter follows', async () => {
  // "Log out" instead of "Bye" shows that the English catalogue comes before the default text. The
  // first call also starts loading German, without waiting.
  const logOut = () => getIntlShape('de-AT').formatMessage({ id: 'account.logout', defaultMessage: 'Bye' });
  expect(logOut()).toBe('Log out');

  expect(await loadTranslation('de-AT')).toBe(german);
  expect(getTranslations('de')).toBe(german);
  // The kept formatter still holds the English messages, so `getIntlShape` sees the difference and
  // makes a new one.
  expect(logOut()).toBe('Abmelden');
  expect(getIntlShape('de-AT')).toBe(getIntlShape('de-AT'));
});

test('a catalogue that cannot be fetched is logged, and English stands in', async () => {
  expect(await loadTranslation('fr')).toBe(getTranslations('en'));
  expect(log).toHaveBeenCalledWith('error', expect.stringContaining('NO Translation found'));
});

test('what is not translated shows its default in the formatter, without a complaint', async () => {
  await loadTranslation('de');
  const message = { id: 'account.settings', defaultMessage: 'Default' };
  // The blank text gives way to the default before react-intl is asked, so no missing translation
  // is reported.
  expect(getIntlShape('de').formatMessage(message)).toBe('Default');
  expect(log).not.toHaveBeenCalled();
});

test('a text read by its id is never blank while English has one', async () => {
  await loadTranslation('de');
  expect(getLocalizedMessage('de', 'account.logout', 'Bye')).toBe('Abmelden');
  expect(getLocalizedMessage('de', 'account.settings', 'Default')).toBe('Default');
  expect(getLocalizedMessage('de', 'account.settings')).toBe('Settings');
  expect(getLocalizedMessage('de', 'no.such.id')).toBe('');
  // In a replacement string, "$&" and "$'" would insert parts of the text. The name comes out
  // whole because `getFilledMessage` replaces through a function.
  expect(getFilledMessage('de', 'account.logout_from', { serverName: "Tom $& $' Co" })).toBe("Log out of Tom $& $' Co");
});

test('a text without placeholders is written as react-intl writes it', () => {
  const messages = getTranslations('en');
  const { formatMessage } = createIntl({ locale: 'en', messages });
  // Leaves out messages with arguments or tags, which can't be formatted without values.
  const plain = Object.keys(messages).filter((id) => !/[{<]/.test(messages[id] ?? ''));
  expect(plain.map((id) => getIntlShape('en').formatMessage({ id }))).toEqual(plain.map((id) => formatMessage({ id })));
});

test.each([
  [0, '<Ann >raised a hand'],
  [2, '<Ann +2 more >raised a hand'],
])('plurals and bold parts: %i more', (num, text) => {
  // react-intl calls this with the contents of the tag as a list of parts.
  const bold = (parts: string[]) => `<${parts.join('')}>`;
  const message = { id: 'mobile.calls_raised_hand' };
  expect(getIntlShape('es_MX').formatMessage(message, { name: 'Ann', num, bold })).toBe(text);
});
