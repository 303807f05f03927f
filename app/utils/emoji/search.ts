import Fuse from 'fuse.js/basic';
import type { SkinCode } from '@/constants/emoji';
import { collator } from '@/utils/text/collator';
import { searchForm } from '@/utils/text/latinise';
import { getEmojis, mapCustomEmojiNames } from './emoji';

/** Only names with a lower score count as similar. A name that contains the term has 0, an unlike one 1. */
const WORST_SCORE = 0.2;

let kept: { key: string; index: Fuse<string> } | undefined;

/** An index of all names from `getEmojis`. The last index is kept, and used again for the same names. */
export function getEmojiIndex(skinTone: SkinCode, customEmojis: readonly { name: string }[]): Fuse<string> {
  const key = [skinTone, ...mapCustomEmojiNames(customEmojis)].join(':');
  if (kept?.key !== key) {
    const options = { findAllMatches: true, ignoreLocation: true, includeScore: true, shouldSort: false };
    kept = { key, index: new Fuse(getEmojis(skinTone, customEmojis), options) };
  }
  return kept.index;
}

/** The names that match the term: first those that begin with it, then those that contain it, then similar ones. */
export function searchEmojis(index: Fuse<string>, searchTerm: string, locale: string): string[] {
  const term = searchForm(searchTerm).toLowerCase();
  return index
    .search(term)
    .flatMap(({ item, score = 1 }) => (score < WORST_SCORE ? [item] : []))
    .sort((one, other) => compareEmojis(one, other, { term, locale }));
}

type Named = string | { name: string } | { short_name: string };

/** Names that begin with the term come first, then those that contain it. What has no name comes last. */
export function compareEmojis(
  one: Named | undefined,
  other: Named | undefined,
  { term = '', locale }: { term?: string; locale: string },
): number {
  const [name, otherName] = [nameOf(one), nameOf(other)];
  if (!name || !otherName) return Number(!name) - Number(!otherName);
  return (
    distance(name, term) - distance(otherName, term) || collator(locale).compare(sortedAs(name), sortedAs(otherName))
  );
}

function nameOf(emoji: Named = '') {
  if (typeof emoji === 'string') return emoji;
  return 'short_name' in emoji ? emoji.short_name : emoji.name;
}

function distance(name: string, term: string) {
  if (name.startsWith(term)) return 0;
  return name.includes(term) ? 1 : 2;
}

/** The key by which a name is sorted. It puts thumbs down after all thumbs up: U+FFFF sorts after every letter. */
const sortedAs = (name: string) => name.replace(/^thumbsdown/, 'thumbsup\uffff').replace(/^-1/, '+1\uffff');
