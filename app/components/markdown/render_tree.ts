import { createElement, Fragment, type ReactNode } from 'react';
import { type MarkdownNode, type NodeKind, RENDER_KEYS } from '@/utils/markdown/node';

/** The kinds of the nodes around a node, beginning with the outermost. The document itself is left out. */
export type Context = readonly string[];

export interface Drawing {
  node: MarkdownNode;
  context: Context;
  /** Draws the node's children. They aren't drawn unless this is called. */
  children: () => ReactNode;
  /** For a function that draws some of the children with `renderTree`. */
  table: RenderTable;
}

/** The functions that draw each kind of node. If there is none for a kind, only its children are drawn. */
export type RenderTable = {
  [Kind in NodeKind as (typeof RENDER_KEYS)[Kind]]?: (drawing: Drawing) => ReactNode;
};

/** Draws a document, or a node of it whose parents are given by `context`. */
export function renderTree(node: MarkdownNode, table: RenderTable, context: Context = []): ReactNode {
  const children = () => {
    const inner = contextInside(node, context);
    const drawn = node.children.map((child) => renderTree(child, table, inner));
    if (drawn.every((piece) => typeof piece === 'string')) return drawn.join('');
    // Passed as arguments, the children need no keys.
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
