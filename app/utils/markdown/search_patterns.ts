/** Turns the text of a search into patterns that mark the matches in the results. */
import { logError } from '@/utils/log';
import { CJK, literally, withPlainI, wordEnd, wordStart } from './word_patterns';

export interface SearchPattern {
  /** Has the flags for all matches in any case. */
  pattern: RegExp;
  term: string;
}

const FILTER = '(?:in|from|channel|on|before|after):';

/** The parts of a search text, each with a function that gives its terms. The first rule that matches counts. */
const RULES: [RegExp, (match: string) => string[]][] = [
  [/^"[^"]*"/, (phrase) => [phrase.slice(1, -1)]],
  [new RegExp(`^-?${FILTER} ?\\S+`), () => []],
  [/^@[a-z.-_]+\b/, (name) => [name]],
  [new RegExp(`^.+?(?=(?:\\b|\\B-)${FILTER}|"|$)`), (words) => words.split(/[ \u3000<>+()~@]/)],
];

/** The words and phrases of a search, without its filters. Undefined if the text can't be parsed. */
export function parseSearchTerms(searchText: string): string[] | undefined {
  const terms: string[] = [];
  for (let rest = searchText; rest; ) {
    const [pattern, termsOf] = RULES.find(([start]) => start.test(rest)) ?? [];
    const match = pattern?.exec(rest)?.[0];
    if (!match || !termsOf) {
      logError(`Infinite loop in search term parsing: "${rest}"`);
      return undefined;
    }
    terms.push(...termsOf(match).filter(Boolean));
    rest = rest.slice(match.length);
  }
  return terms.map(withoutJunk);
}

function withoutJunk(term: string) {
  const start = term.replace(/^[^\p{L}\p{N}\s#]+/u, '');
  return start.endsWith('*') ? start : (/^.*[\p{L}\p{M}\p{N}\s]/su.exec(start)?.[0] ?? '');
}

export const convertSearchTermToRegex = (term: string): SearchPattern => ({
  pattern: new RegExp(sourceOf(withPlainI(term)), 'giu'),
  term,
});

const THAI = /[\u0E00-\u0E7F]/;

function sourceOf(term: string) {
  if (CJK.test(term) || THAI.test(term)) return literally(term.replaceAll('*', ''));
  if (/\S\*$/.test(term)) return wordStart(term) + literally(term.slice(0, -1));
  return (/^[@#]/.test(term) ? '(?:\\W|^)' : wordStart(term)) + literally(term) + wordEnd(term);
}
