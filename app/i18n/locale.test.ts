/*
 * Pins how a language tag leads to a catalogue, a text direction and a tag for `Intl`. It uses the
 * real list of catalogues, so adding one for "pt" or "ar", say, changes what is expected here.
 */
import { expect, test } from 'vitest';
import { getLocaleFromLanguage, isRightToLeft, toIntlLocale } from './locale';

// The match is case-sensitive: "pt-br" isn't found, nor is "pt" after the cut at the hyphen, which
// leaves English.
test.each([
  ['en-US', 'en'],
  ['en-AU', 'en-AU'],
  ['fr-CA', 'fr'],
  ['pt-BR', 'pt-BR'],
  ['pt-br', 'en'],
  ['pt-PT', 'en'],
  ['zh-TW', 'zh-TW'],
  ['zh-Hans-CN', 'en'],
  ['', 'en'],
])('someone with the language "%s" reads %s', (language, locale) =>
  expect(getLocaleFromLanguage(language)).toBe(locale),
);

test.each([
  ['fa-IR', true],
  ['de', false],
  ['ar', false], // reads English
])('texts for "%s" run from right to left: %s', (language, expected) => expect(isRightToLeft(language)).toBe(expected));

// `Intl` rejects "es_MX" and "de-x". Cutting at the hyphen saves only the second, as "de".
test.each([
  ['pt-PT', 'pt-PT'],
  ['es_MX', 'en'],
  ['C', 'en'],
  ['', 'en'],
  ['de-x', 'de'],
])('the locale "%s" is written for Intl as %s', (locale, tag) => {
  expect(toIntlLocale(locale)).toBe(tag);
  expect(() => new Intl.DateTimeFormat(tag)).not.toThrow();
});
