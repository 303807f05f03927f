/** Turns the text of the search field into the parameters of a search, and into what is marked in its results. */
import type { SearchParameters } from '@/client/rest/post';
import { type FileFilter, FileFilters, filterFileExtensions } from '@/utils/file/file';
import { convertSearchTermToRegex, parseSearchTerms, type SearchPattern } from '@/utils/markdown/search_patterns';
import { fieldsOf } from '@/utils/values';

export const getSearchParams = (text: string, filter: FileFilter): SearchParameters => ({
  terms: asServersRead(text) + (filter === FileFilters.ALL ? '' : ` ${filterFileExtensions(filter)}`),
  is_or_search: false,
  include_deleted_channels: true,
});

/** Keyboards type the quotes and colons of their language, and Turkish ones "İn:". The server only knows plain signs. */
export const asServersRead = (text: string) =>
  text
    .replace(/‚([^‚‘]*)‘/g, '"$1"') // but an apostrophe may look like either of the two
    .replace(/[“”„‟«»‹›「」『』＂]/g, '"')
    .replace(/"([^"]*)"/g, (_, phrase: string) => `"${phrase.trim()}"`) // French has blanks within its quotes
    .replace(/(?<![\p{L}\d])(?:from|channel|[iİ]n|on|before|after)[:：]\s?\S+/giu, toPlainWidth)
    .replace(/(?<!\S)[－＃]+/g, toPlainWidth)
    .replaceAll('：', ':')
    .replace(/(?<![\p{L}\d])İ(?=n:)/giu, 'I');

/** East Asian keyboards also write signs, digits and Latin letters that are as wide as their own. */
const toPlainWidth = (text: string) => text.normalize('NFKC');

/** Removes the filters for users and channels, which are meaningless in another team. */
export const removeChannelAndUserFiltersFromString = (text: string) =>
  text.replace(/(?<![\p{L}\d])-?(?:from|channel|[iİ]n)[:：]\s?\S+/giu, '').trim();

export const appendTerm = (text: string, term: string) =>
  !text || text.endsWith(' ') ? text + term : `${text} ${term}`;

/**
 * Returns the patterns to mark in each post that was found; for one post always the same list. The server's `matches`
 * include other forms of a word, but split phrases, so phrases are taken from `text` instead.
 */
export function patternsOfPosts(
  text: string,
  matches: unknown,
): (postId: string) => readonly SearchPattern[] | undefined {
  if (!matches || /"[^"]*"/.test(text)) {
    const patterns = toPatterns(parseSearchTerms(text)).sort((one, other) => other.term.length - one.term.length);
    return () => patterns;
  }
  const byPost = new Map(Object.entries(fieldsOf(matches)).map(([id, terms]) => [id, toPatterns(terms)]));
  return (postId) => byPost.get(postId);
}

const toPatterns = (terms: unknown) =>
  Array.isArray(terms) ? terms.filter((term) => term && typeof term === 'string').map(convertSearchTermToRegex) : [];
