/** Checks a catalogue against the English texts and the language's guide. */
import { readFileSync } from 'node:fs';
import english from '@/i18n/catalogue/en.json';
import type { MessageCatalogue } from '@/i18n/catalogues';
import ownTexts from '@/i18n/own_texts.json';
import type { Guide } from './guide';
import { type Shape, shapeOf } from './shape';

/**
 * The English text for each id that a catalogue may hold. Any other id is a fault.
 */
export const SOURCES: MessageCatalogue = { ...english, ...ownTexts };

/**
 * Returns the raw file as well, because parsing hides an id that is written twice. Throws if the
 * language has no guide.
 */
export function readLanguage(tag: string) {
  const file = readFileSync(`app/i18n/catalogue/${tag}.json`, 'utf8');
  const catalogue: MessageCatalogue = JSON.parse(file);
  const guide: Guide = JSON.parse(readFileSync(`app/i18n/catalogue/guides/${tag}.json`, 'utf8'));
  return { tag, file, catalogue, guide };
}

type Language = ReturnType<typeof readLanguage>;

/** Gives a line for each broken rule, as "id: rule". */
export function faultsOf(language: Language): string[] {
  const { file, catalogue, guide } = language;
  // Reads the ids from lines indented by exactly two blanks. One written twice appears twice here
  // but once among the parsed keys, so the comparison below fails, as it does for a wrong order.
  const written = [...file.matchAll(/^ {2}"([^"]+)":/gm)].map(([, id]) => id);
  const isOrdered = written.join() === Object.keys(catalogue).sort().join();
  // Joining all four sources also brings up ids that the catalogue lacks, and entries of the guide
  // that no longer belong to a message.
  const ids = new Set([
    ...Object.keys(SOURCES),
    ...Object.keys(catalogue),
    ...guide.same,
    ...Object.keys(guide.differs),
  ]);
  const faults = [...ids].flatMap((id) => {
    const broken = brokenRules(id, language);
    // An entry in `differs` excuses the broken rules of its id, unless the plural rule is among
    // them: then all are listed. An entry that excuses nothing is itself a fault.
    if (id in guide.differs && !broken.includes(PLURALS)) return broken.length ? [] : `${id}: doesn’t differ`;
    return broken.map((rule) => `${id}: ${rule}`);
  });
  return isOrdered ? faults : ['each id stands once, in code-point order', ...faults];
}

/** Lists translations without any form that the guide gives for an English word. They may still be right. */
export function straysFromGlossary({ tag, catalogue, guide }: Language): string[] {
  return Object.entries(guide.terms).flatMap(([term, forms]) => {
    // For the term "channel" this also finds "Channels", but not "channeled".
    const word = new RegExp(`\\b${term}s?\\b`, 'i');
    // A form may stand inside a longer word, so most endings added to it do no harm.
    const hasForm = (text: string) => forms.some((form) => lower(text, tag).includes(lower(form, tag)));
    return Object.entries(catalogue)
      .filter(([id, text]) => text && word.test(shapeOf(SOURCES[id] ?? '').words) && !hasForm(text))
      .map(([id, text]) => `${term}: ${id}: ${text}`);
  });
}

/**
 * The tag matters: in Turkish, "I" becomes a dotless "ı".
 */
const lower = (text: string, tag: string) => text.toLocaleLowerCase(tag);

/**
 * The order counts. An unknown id has no source to compare with, and a text that is to stay
 * English must not be reported as missing. The rules come last, as they need both texts parsed.
 */
function brokenRules(id: string, { tag, catalogue, guide }: Language): string[] {
  const [source, text] = [SOURCES[id], catalogue[id]];
  if (source === undefined) return ['is no id of the app'];
  if (staysEnglish(id, guide)) return text ? ['is to stay English'] : [];
  if (!text) return OPTIONAL.test(id) ? [] : ['is missing'];
  try {
    const pair = { id, tag, guide, source: { ...shapeOf(source), text: source }, own: { ...shapeOf(text), text } };
    return Object.entries(RULES).flatMap(([rule, holds]) => (holds(pair) ? [] : rule));
  } catch (error) {
    // A text that doesn't parse gets this one fault, since there is no shape to hold the rules
    // against.
    return [`doesn’t parse: ${error}`];
  }
}

/** Texts that only some languages need. */
const OPTIONAL = /^last_users_message\.with_you\./;

/**
 * If `only` is given, all ids outside it stay English, so an empty list means every id. An entry
 * of `english` such as "mobile.*" covers the ids that begin with "mobile.".
 */
const staysEnglish = (id: string, { english, only }: Guide) =>
  (only && !only.includes(id)) ||
  english.some((one) => (one.endsWith('*') ? id.startsWith(one.slice(0, -1)) : one === id));

type Message = Shape & { text: string };

interface Pair {
  id: string;
  tag: string;
  guide: Guide;
  source: Message;
  own: Message;
}

/** Makes a rule that holds when `read` gives the same for the English message and for its translation. */
const keeps =
  (read: (message: Message) => unknown) =>
  ({ source, own }: Pair) =>
    JSON.stringify(read(source)) === JSON.stringify(read(own));

/**
 * Sorted, because a translation may put the parts in another order. Their number still counts: one
 * "**" against two breaks the rule. No match on either side gives undefined twice, which passes as
 * equal.
 */
const found = (pattern: RegExp) => keeps(({ flat }) => flat.match(pattern)?.sort());

/** No reason excuses a text from this one. */
const PLURALS = 'a branch for each plural category';

/**
 * Each key is the wording of the fault, reported when its function returns false.
 */
const RULES: Record<string, (pair: Pair) => boolean> = {
  'the same arguments and tags': keeps(({ slots }) => slots),
  // Russian needs "one", "few", "many" and "other" in each plural, so a text with only "one" and
  // "other" fails. A branch "=0" doesn't stand in for a category.
  [PLURALS]: ({ tag, own }) =>
    own.plurals.every((selectors) => categoriesOf(tag).every((category) => selectors.includes(category))),
  'a branch for 0 where English has one': keeps(({ plurals }) => plurals.flat().includes('=0')),
  'as many bold marks and backquotes': found(/\*\*|`/g),
  'the same code spans': found(/`[^`]*`/g),
  'the same link addresses': found(/\]\([^)]*\)/g),
  'the same blanks at both ends': keeps(({ text }) => [text.match(/^\s*/), text.match(/\s*$/)]),
  'the same line breaks': found(/\n+/g),
  'no double blank': ({ source, own }) => !own.flat.includes('  ') || source.flat.includes('  '),
  'the product’s names as often': found(/Tavelune|Vorlinde/g),
  'no syntax but its placeholder, since it is read without the formatter': (pair) =>
    !READ_BY_ID.test(pair.id) || keeps(({ text }) => text.match(/\{\w+\}|[{}<]|''/g))(pair),
  'Unicode form C': ({ own }) => own.text === own.text.normalize('NFC'),
  'no plain apostrophe before a sign of the syntax': ({ own }) => !/'[{}<#]/.test(own.text),
  'only the language’s own letters': ({ tag, own }) => hasOwnLetters(own.words, tag),
  'equal to English exactly where the guide says so': ({ id, tag, guide, source, own }) =>
    tag.startsWith('en') || (own.text === source.text) === guide.same.includes(id),
};

/**
 * An alternative with `$` means that one id; the others cover all ids that begin so.
 */
const READ_BY_ID =
  /^(mobile\.(server_upgrade|error_handler|managed|push_notification_reply)\.|thread\.header\.thread|channel_loader\.someone$|platform\.)/;

const categories = new Map<string, string[]>();

/** The plural categories of a language: those of the numbers 0 to 999, and "other", which every plural needs. */
function categoriesOf(tag: string): string[] {
  const rules = new Intl.PluralRules(tag);
  // Kept by tag, as it takes a thousand lookups. "other" may be listed twice, which makes no
  // difference to the rule.
  const known = categories.get(tag) ?? [
    'other',
    ...new Set(Array.from({ length: 1000 }, (_, count) => rules.select(count))),
  ];
  categories.set(tag, known);
  return known;
}

/**
 * `Intl` has codes for these mixed or variant scripts that a regular expression doesn't know.
 * Other codes, such as "Cyrl", can be used as they are.
 */
const SCRIPTS: Record<string, string[]> = {
  Hans: ['Han'],
  Hant: ['Han'],
  Jpan: ['Han', 'Hiragana', 'Katakana'],
  Kore: ['Hangul'],
};

/**
 * Runs of a to z in lower case, so "don't" counts as "don" and "t".
 */
const ENGLISH_WORDS = new Set(
  Object.values(SOURCES)
    .join(' ')
    .toLowerCase()
    .match(/[a-z]+/g),
);

/** Words of the English texts and abbreviations, such as "Markdown" or "URL", are allowed in every language. */
function hasOwnLetters(words: string, tag: string): boolean {
  // Fills in the likely script: "ru" gives "Cyrl", "zh-TW" gives "Hant".
  const { script = 'Latn' } = new Intl.Locale(tag).maximize();
  const own = (SCRIPTS[script] ?? [script]).map((name) => `\\p{Script_Extensions=${name}}`).join('');
  // Blanks out the language's own letters and the signs common to all scripts; the letters left
  // over form the foreign words. "Hастройки" with a Latin "H" leaves "H" under "ru". It is neither
  // an English word nor an abbreviation, which takes two capitals or more, so the text fails.
  const foreign = words.replace(new RegExp(`[${own}\\p{Script=Common}]`, 'gu'), ' ').match(/\p{L}+/gu) ?? [];
  return foreign.every((word) => ENGLISH_WORDS.has(word.toLowerCase()) || /^[A-Z]{2,}$/.test(word));
}
