import { createElement, Fragment, type ReactNode } from 'react';
import { type MarkdownNode, type NodeKind, RENDER_KEYS } from '@/utils/markdown/node';

/** The kinds of the nodes that enclose one, the outermost first, without the document. */
export type Context = readonly string[];

export interface Drawing {
  node: MarkdownNode;
  context: Context;
  /** Draws what the node holds. Nothing of it is drawn unless this is called. */
  children: () => ReactNode;
  /** For a function that draws some of what the node holds by itself, or later. */
  table: RenderTable;
}

/** Of a kind that has no function only the children are drawn. */
export type RenderTable = {
  [Kind in NodeKind as (typeof RENDER_KEYS)[Kind]]?: (drawing: Drawing) => ReactNode;
};

/** Draws a document, or a node of one in its context. */
export function renderTree(node: MarkdownNode, table: RenderTable, context: Context = []): ReactNode {
  const children = () => {
    const inner = contextInside(node, context);
    const drawn = node.children.map((child) => renderTree(child, table, inner));
    if (drawn.every((piece) => typeof piece === 'string')) return drawn.join('');
    // As arguments they need no keys: a node's place in its parent is all that tells it from the others.
    return createElement(Fragment, null, ...drawn);
  };
  const render = table[RENDER_KEYS[node.kind]];
  return render ? render({ node, context, children, table }) : children();
}

export function contextInside({ kind, fields }: MarkdownNode, context: Context): Context {
  if (kind === 'document') return context;
  if (kind === 'heading') return [...context, `heading${fields.level}`];
  return [...context, fields.isHeader ? 'table_header_row' : kind];
}
