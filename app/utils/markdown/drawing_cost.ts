/**
 * Limits what is drawn for one message: its 16,000 characters can make tens of thousands of elements, which would
 * freeze the page.
 */
import { isFormula, MAX_FORMULA_WEIGHT, weightOf } from './latex';
import { MarkdownNode, type NodeKind, walk } from './node';
import { parseMarkdown } from './parse';

/** A richly formatted message of full length costs less than this. */
export const MAX_COST = 5000;

/** The cost of drawing a node of each kind. All other kinds cost 1, as a run of text does. */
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

/** The greatest number of rows, and of columns, in the preview that a message shows of a table. */
const PREVIEW_SIZE = 14;

/** Returns the document or, if it costs too much to draw, one that shows `source` as plain text. */
export function withinDrawingCost(document: MarkdownNode, source: string, maxCost = MAX_COST) {
  if (costOf(document) <= maxCost) return document;
  const paragraph = new MarkdownNode('paragraph');
  paragraph.appendChild(new MarkdownNode('text', { literal: source }));
  const asTyped = new MarkdownNode('document');
  asTyped.appendChild(paragraph);
  return asTyped;
}

/** As long as a message can be. */
const PIECE_LENGTH = 16_384;

/** A card's text may be far longer than a message, and is drawn piece by piece. */
export const piecesOf = (text: string): string[] =>
  Array.from({ length: Math.ceil(text.length / PIECE_LENGTH) || 1 }, (_, at) =>
    text.slice(at * PIECE_LENGTH, (at + 1) * PIECE_LENGTH),
  );

/** For the lines of a card that aren't worth a button for more. */
export const firstPieceOf = (text: string): string => text.slice(0, PIECE_LENGTH);

/**
 * The cost of drawing a text's first piece. Long ones cost more even if they are plain, and so do formulas and code, of
 * which a message has only one text, but a card many.
 */
export function costOfText(text = ''): number {
  const source = firstPieceOf(text);
  try {
    const document = parseMarkdown(source);
    let cost = costOf(document);
    walk(document, (node) => {
      if (isFormula(node)) cost += (weightOf(node.literal) / MAX_FORMULA_WEIGHT) * MAX_COST;
      else if (node.kind === 'code_block') cost += node.literal.length / 4;
    });
    return Math.min(cost, MAX_COST) + source.length / 20;
  } catch {
    return 1; // nested too deeply: a line says so in its place
  }
}

function costOf({ kind, children }: MarkdownNode): number {
  const drawn = kind === 'table' || kind === 'table_row' ? children.slice(0, PREVIEW_SIZE) : children;
  return drawn.reduce((cost, child) => cost + costOf(child), COSTS[kind] ?? 1);
}
