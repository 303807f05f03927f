/** Marks mentions, keywords and search results. Each function changes the document in place and returns it. */
import type { MentionKey } from '@/database/models/user';
import { onceForEach } from '@/utils/async/once_for_each';
import { MarkdownNode, type NodeKind, walk } from './node';
import type { SearchPattern } from './search_patterns';
import { asSeenBy, CJK, literally, withPlainI, wordEnd, wordStart } from './word_patterns';

export function highlightMentions(document: MarkdownNode, keys: readonly MentionKey[]) {
  highlightMatches(document, mentionKeysToPatterns(keys), 'mention_highlight');
  const names = mentionKeysToNames(keys);
  return walk(document, (node) => {
    const isMeant = node.kind === 'at_mention' && names.some((name) => name.test(asSeenBy(name, node.literal)));
    return isMeant && wrapNode(new MarkdownNode('mention_highlight'), node);
  });
}

export const highlightWithoutNotification = (document: MarkdownNode, keys: readonly MentionKey[]) =>
  highlightMatches(document, highlightKeysToPatterns(keys), 'highlight_without_notification');

/** Put important patterns first: the text before a match isn't searched for the later ones. */
export const highlightSearchPatterns = (document: MarkdownNode, patterns: readonly SearchPattern[]) =>
  walk(document, (node) => {
    if (node.kind === 'hashtag') {
      // A hashtag stays one link, so it is marked as a whole.
      const isFound = patterns.some(({ pattern }) => asSeenBy(pattern, node.literal).search(pattern) >= 0);
      return isFound && wrapNode(new MarkdownNode('search_highlight'), node);
    }
    if (node.kind !== 'text' && node.kind !== 'code') return undefined;
    return patterns.map(({ pattern }) => highlightFirstMatch(node, pattern, 'search_highlight')).findLast(Boolean);
  });

// These patterns are made once for each list of keys, since all posts of a list are searched for the same keys.
export const mentionKeysToPatterns = onceForEach((keys: readonly MentionKey[]) => {
  const exact = keys.filter(({ caseSensitive }) => caseSensitive);
  const inAnyCase = keys.filter(({ caseSensitive }) => !caseSensitive);
  return [...toPatterns(inAnyCase, wordStart, 'iu'), ...toPatterns(exact, wordStart, 'u')];
});

const mentionKeysToNames = onceForEach((keys: readonly MentionKey[]) =>
  keys.filter(isFilled).map(({ key, caseSensitive }) => {
    const name = key.replace('@', '');
    return new RegExp(`@${literally(name)}\\.?${wordEnd(name)}`, caseSensitive ? 'u' : 'iu');
  }),
);

/** Longer keys come first, so that a key wins over a shorter one with which it begins. */
export const highlightKeysToPatterns = onceForEach((keys: readonly MentionKey[]) => {
  const longestFirst = keys.toSorted((one, other) => other.key.length - one.key.length);
  return toPatterns(longestFirst, (key) => `(?:^|${wordStart(key)})`, 'giu');
});

const isFilled = ({ key }: MentionKey) => key.trim() !== '';

/**
 * Makes one pattern that matches any of the keys as a whole word; none if there are no keys. With a pattern for each key,
 * those that a text lacks would be searched for again after every match. Underscores may follow a key, but aren't part of
 * the match.
 */
function toPatterns(keys: readonly MentionKey[], startOf: (key: string) => string, flags: string) {
  const sources = keys.filter(isFilled).map(({ key }) => {
    const word = flags.includes('i') ? withPlainI(key) : key;
    return CJK.test(word) ? literally(word) : `${startOf(key)}${literally(word)}(?=_*${wordEnd(word)})`;
  });
  return sources.length ? [new RegExp(sources.join('|'), flags)] : [];
}

/**
 * Takes a walk for each pattern: in a common one, a pattern that a text lacks would be searched for again after every match
 * of another.
 */
function highlightMatches(document: MarkdownNode, patterns: readonly RegExp[], kind: NodeKind) {
  for (const pattern of patterns) {
    walk(document, (node) => {
      if (node.kind === kind) return node;
      return node.kind === 'text' && highlightFirstMatch(node, pattern, kind);
    });
  }
  return document;
}

function highlightFirstMatch(node: MarkdownNode, pattern: RegExp, kind: NodeKind) {
  pattern.lastIndex = 0;
  const match = pattern.exec(asSeenBy(pattern, node.literal));
  return match?.[0] ? highlightTextNode(node, match.index, { end: match.index + match[0].length, kind }) : undefined;
}

/** Wraps a part of the text in a node of `kind`, and returns that. The text on either side gets its own nodes. */
export function highlightTextNode(node: MarkdownNode, start: number, { end, kind }: { end: number; kind: NodeKind }) {
  const { literal } = node;
  node.literal = literal.slice(start, end);
  const wrapper = wrapNode(new MarkdownNode(kind), node);
  if (start > 0) wrapper.insertBefore(new MarkdownNode('text', { literal: literal.slice(0, start) }));
  if (end < literal.length) wrapper.insertAfter(new MarkdownNode('text', { literal: literal.slice(end) }));
  return wrapper;
}

export function wrapNode(wrapper: MarkdownNode, node: MarkdownNode) {
  node.insertBefore(wrapper);
  wrapper.appendChild(node);
  return wrapper;
}
