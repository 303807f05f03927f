/** What becomes of the text in the search field. */
import type { SearchParameters } from '@/client/rest/post';
import { type FileFilter, FileFilters, filterFileExtensions } from '@/utils/file/file';
import { convertSearchTermToRegex, parseSearchTerms, type SearchPattern } from '@/utils/markdown/search_patterns';
import { fieldsOf } from '@/utils/values';

export const getSearchParams = (text: string, filter: FileFilter): SearchParameters => ({
  terms: straightenQuotes(text) + (filter === FileFilters.ALL ? '' : ` ${filterFileExtensions(filter)}`),
  is_or_search: false,
  include_deleted_channels: true,
});

/** A phone's keyboard curls them, and the server knows a phrase only by straight ones. */
export const straightenQuotes = (text: string) => text.replace(/[“”]/g, '"');

/** The people and channels of one team mean nothing in another. */
export const removeChannelAndUserFiltersFromString = (text: string) =>
  text.replace(/(?<![\p{L}\d])-?(?:from|channel|in):\s?\S+/giu, '').trim();

export const appendTerm = (text: string, term: string) =>
  !text || text.endsWith(' ') ? text + term : `${text} ${term}`;

/**
 * What to mark in each found post, the same list for a post each time. The server's `matches` know other forms of a
 * word, but take a phrase apart.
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
