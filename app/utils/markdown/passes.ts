/** What makes a parsed tree ready to be drawn. Each pass changes the document in place, and gives it back. */
import { getScheme } from '@/utils/url/url';
import { MarkdownNode, walk } from './node';

/** Bare addresses of other schemes become plain text. Those without a scheme stay links. */
export const keepAutolinks = (document: MarkdownNode, schemes: readonly string[]) =>
  walk(document, (node) => {
    const scheme = node.fields.isBare && getScheme(node.literal);
    if (scheme && !schemes.includes(scheme)) toText(node);
  });

/** Shorter ones become plain text. */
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

/** Tells an image in a link where that leads, but not in tables. */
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

/** Puts a warning in place of all that follows so many nodes. 0 is no limit. */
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

/** On the last line of a text; below anything else. */
export function addEditedIndicator(document: MarkdownNode) {
  const kind = document.lastChild?.kind;
  if (kind !== 'paragraph' && kind !== 'heading') document.appendChild(new MarkdownNode('paragraph'));
  document.lastChild?.appendChild(new MarkdownNode('edited_indicator'));
  return document;
}
