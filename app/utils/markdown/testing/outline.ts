import type { MarkdownNode } from '@/utils/markdown/node';

/** Writes a tree in one line: texts as they are, other leaves as `<kind name>`, and `kind[children]`. */
export function outline(node: MarkdownNode): string {
  const { kind, literal, fields } = node;
  if (kind === 'text') return literal;
  const inner = node.children.map(outline).join('');
  if (kind === 'document' || kind === 'paragraph') return inner;
  const detail = fields.name ?? fields.destination ?? fields.index ?? fields.isChecked ?? literal;
  const head = detail === '' ? kind : `${kind} ${detail}`;
  return node.firstChild ? `${head}[${inner}]` : `<${head}>`;
}
