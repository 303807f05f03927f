/** Prepares a parsed text for drawing. Each function changes the document in place and returns it. */

import { RIGHT_TO_LEFT } from '@/utils/text/direction';
import { getScheme } from '@/utils/url/url';
import { MarkdownNode, type NodeKind, walk } from './node';

/** Turns bare addresses of other schemes into plain text. Addresses without a scheme stay links. */
export const keepAutolinks = (document: MarkdownNode, schemes: readonly string[]) =>
  walk(document, (node) => {
    const scheme = node.fields.isBare && getScheme(node.literal);
    if (scheme && !schemes.includes(scheme)) toText(node);
  });

/** Turns hashtags into plain text if they have fewer than `minimumLength` characters after the "#". */
export const keepHashtags = (document: MarkdownNode, minimumLength: number) =>
  walk(document, (node) => {
    if (node.kind === 'hashtag' && node.literal.length <= minimumLength) toText(node);
  });

function toText(node: MarkdownNode) {
  node.kind = 'text';
  node.firstChild?.unlink();
}

export const combineTextNodes = (document: MarkdownNode) =>
  walk(document, (node) => {
    while (node.kind === 'text' && node.next?.kind === 'text') {
      node.literal += node.next.literal;
      node.next.unlink();
    }
  });

export const addListItemIndices = (document: MarkdownNode) =>
  walk(document, (node) => {
    if (node.kind !== 'list') return;
    for (const [position, item] of node.children.entries()) {
      item.fields = { index: (node.fields.start ?? 1) + position };
    }
  });

/**
 * Gives each list, quote, table and link the direction of its first letter. A list inside another one follows that. Call
 * it after `parseTaskLists`, whose marks are no letters.
 */
export const addDirections = (document: MarkdownNode) =>
  walk(document, (node) => {
    const { kind, parent, fields } = node;
    if (kind !== 'list' && kind !== 'block_quote' && kind !== 'table' && kind !== 'link') return;
    const around = kind === 'list' && parent?.kind === 'item' ? parent.parent?.fields.direction : undefined;
    node.fields = { ...fields, direction: around ?? directionOf(node) };
  });

const directionOf = (block: MarkdownNode) => (RIGHT_TO_LEFT.test(firstLetterIn(block) ?? '') ? 'rtl' : 'ltr');

/** What is drawn without the letters of its source, or with a direction of its own. */
const WITHOUT_LETTERS = new Set<NodeKind>([
  'at_mention',
  'channel_link',
  'code_block',
  'emoji',
  'image',
  'latex_inline',
]);

/** The letter that also decides for `dir="auto"`. That of a link only counts if it is read from right to left. */
function firstLetterIn(node: MarkdownNode): string | undefined {
  if (WITHOUT_LETTERS.has(node.kind)) return undefined;
  let letter = /\p{L}/u.exec(node.literal)?.[0];
  for (let child = node.firstChild; child && !letter; child = child.next) letter = firstLetterIn(child);
  return node.kind === 'link' && !RIGHT_TO_LEFT.test(letter ?? '') ? undefined : letter;
}

/** Gives each image that is inside a link that link's address. Images in tables are left out. */
export const pullOutImages = (document: MarkdownNode) =>
  walk(document, (node) => {
    if (node.kind === 'image' && node.parent?.kind === 'link') {
      node.fields = { ...node.fields, linkDestination: node.parent.fields.destination };
    }
    return node.kind === 'table' && node;
  });

export const parseTaskLists = (document: MarkdownNode) =>
  walk(document, ({ kind, firstChild: paragraph }) => {
    const text = kind === 'item' && paragraph?.kind === 'paragraph' ? paragraph.firstChild : undefined;
    const [marker, mark] = (text?.kind === 'text' && /^ {0,3}\[([ x])\]\s/.exec(text.literal)) || [];
    if (!text || !marker) return;
    text.literal = text.literal.slice(marker.length);
    paragraph?.prependChild(new MarkdownNode('checkbox', { fields: { isChecked: mark === 'x' } }));
  });

/** Removes all nodes after the first `maxNodes`, and adds a warning in their place. 0 means no limit. */
export function limitNodes(document: MarkdownNode, maxNodes: number) {
  if (maxNodes <= 0) return document;
  const surplus: MarkdownNode[] = [];
  let count = 0;
  walk(document, (node) => {
    if (node === document || ++count <= maxNodes) return undefined;
    surplus.push(node);
    return node;
  });
  for (const node of surplus) node.unlink();
  if (surplus.length) document.appendChild(new MarkdownNode('max_nodes_warning'));
  return document;
}

/** The names that so many mentions show may be as long as a whole message. */
const MOST_MENTIONS = 250;

/** Shows further mentions as typed: thousands of long names in one paragraph would freeze the page. */
export function limitMentions(document: MarkdownNode) {
  let count = 0;
  walk(document, (node) => {
    if ((node.kind === 'at_mention' || node.kind === 'channel_link') && ++count > MOST_MENTIONS) node.kind = 'text';
  });
}

/** Adds the word "edited" to the last paragraph or heading, or below any other last block. */
export function addEditedIndicator(document: MarkdownNode) {
  const kind = document.lastChild?.kind;
  if (kind !== 'paragraph' && kind !== 'heading') document.appendChild(new MarkdownNode('paragraph'));
  document.lastChild?.appendChild(new MarkdownNode('edited_indicator'));
  return document;
}
