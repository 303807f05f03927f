/** Anyone can write a message of 16,000 characters that has tens of thousands of pieces, and would freeze the page. */
import { MarkdownNode, type NodeKind } from './node';

/** A richly formatted message of full length stays below it. */
const MAX_COST = 5000;

/** What it takes to draw one, where a run of text takes 1. */
const COSTS: Partial<Record<NodeKind, number>> = {
  link: 2,
  at_mention: 3,
  channel_link: 3,
  hashtag: 2,
  emoji: 2,
  item: 4,
  block_quote: 4,
  checkbox: 2,
  image: 15,
  latex_inline: 20,
  code_block: 30,
  table: 20,
};

/** A table's preview has no more rows than this on any screen, and no more columns. */
const PREVIEW_SIZE = 14;

/** The document; or, where that has too many pieces, one that shows its source as it was typed. */
export function withinDrawingCost(document: MarkdownNode, source: string) {
  if (costOf(document) <= MAX_COST) return document;
  const paragraph = new MarkdownNode('paragraph');
  paragraph.appendChild(new MarkdownNode('text', { literal: source }));
  const asTyped = new MarkdownNode('document');
  asTyped.appendChild(paragraph);
  return asTyped;
}

function costOf({ kind, children }: MarkdownNode): number {
  const drawn = kind === 'table' || kind === 'table_row' ? children.slice(0, PREVIEW_SIZE) : children;
  return drawn.reduce((cost, child) => cost + costOf(child), COSTS[kind] ?? 1);
}
