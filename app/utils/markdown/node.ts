/** The tree of a formatted text. */

/** The kinds of nodes, each with the key of its function in a table of render functions. */
export const RENDER_KEYS = {
  document: 'document',
  paragraph: 'paragraph',
  heading: 'heading',
  list: 'list',
  item: 'item',
  block_quote: 'blockQuote',
  code_block: 'codeBlock',
  html_block: 'htmlBlock',
  thematic_break: 'thematicBreak',
  table: 'table',
  table_row: 'table_row',
  table_cell: 'table_cell',

  text: 'text',
  code: 'code',
  emph: 'emph',
  strong: 'strong',
  del: 'del',
  link: 'link',
  image: 'image',
  html_inline: 'htmlInline',
  hard_break: 'hardBreak',
  soft_break: 'softBreak',
  at_mention: 'atMention',
  channel_link: 'channelLink',
  emoji: 'emoji',
  hashtag: 'hashtag',
  latex_inline: 'latexInline',

  // The parser doesn't make these kinds; later passes do.
  checkbox: 'checkbox',
  mention_highlight: 'mention_highlight',
  highlight_without_notification: 'highlight_without_notification',
  search_highlight: 'search_highlight',
  edited_indicator: 'editedIndicator',
  max_nodes_warning: 'maxNodesWarning',
} as const;

export type NodeKind = keyof typeof RENDER_KEYS;

/** Fields that only some kinds of nodes have. */
export interface NodeFields {
  /** For a mention, channel link, emoji or hashtag the name without its marks; for a formula its code. */
  name?: string;
  /** The address of a link or an image. */
  destination?: string;
  /** Whether the link is an address that was written without any markup. */
  isBare?: boolean;
  /** For an image inside a link, the address of that link. */
  linkDestination?: string;
  size?: { width?: number; height?: number };
  /** The level of a heading. */
  level?: number;
  /** For a code block, all that follows its opening fence. */
  language?: string;
  /** The number of the first item in a numbered list. A bulleted list has none. */
  start?: number;
  /** Where a list, a quote, a table or a link begins. */
  direction?: 'ltr' | 'rtl';
  /** The number of an item in its list. */
  index?: number;
  isChecked?: boolean;
  /** For the rows of a table. Only the header row has all cells: the other rows lack the empty cells at their end. */
  isHeader?: boolean;
  align?: 'left' | 'center' | 'right';
}

export class MarkdownNode {
  kind: NodeKind;
  /** Of texts, code and HTML. Of the chat's own kinds: what was written, with its marks. */
  literal: string;
  /** Copies of a node share them: replace them, never change them. */
  fields: Readonly<NodeFields>;
  parent?: MarkdownNode;
  prev?: MarkdownNode;
  next?: MarkdownNode;
  firstChild?: MarkdownNode;
  lastChild?: MarkdownNode;

  constructor(kind: NodeKind, { literal = '', fields = {} }: { literal?: string; fields?: Readonly<NodeFields> } = {}) {
    this.kind = kind;
    this.literal = literal;
    this.fields = fields;
  }

  get children(): MarkdownNode[] {
    const children = [];
    for (let child = this.firstChild; child; child = child.next) children.push(child);
    return children;
  }

  /** Copies the node with all nodes inside it. */
  copy(): MarkdownNode {
    const copy = new MarkdownNode(this.kind, { literal: this.literal, fields: this.fields });
    for (let child = this.firstChild; child; child = child.next) copy.appendChild(child.copy());
    return copy;
  }

  appendChild(child: MarkdownNode) {
    child.unlink();
    child.#link({ parent: this, prev: this.lastChild });
  }

  prependChild(child: MarkdownNode) {
    child.unlink();
    child.#link({ parent: this, next: this.firstChild });
  }

  insertBefore(sibling: MarkdownNode) {
    sibling.unlink();
    sibling.#link({ parent: this.parent, prev: this.prev, next: this });
  }

  insertAfter(sibling: MarkdownNode) {
    sibling.unlink();
    sibling.#link({ parent: this.parent, prev: this, next: this.next });
  }

  unlink() {
    const { parent, prev, next } = this;
    if (prev) prev.next = next;
    else if (parent) parent.firstChild = next;
    if (next) next.prev = prev;
    else if (parent) parent.lastChild = prev;
    this.parent = undefined;
    this.prev = undefined;
    this.next = undefined;
  }

  #link({ parent, prev, next }: { parent?: MarkdownNode; prev?: MarkdownNode; next?: MarkdownNode } = {}) {
    this.parent = parent;
    this.prev = prev;
    this.next = next;
    if (prev) prev.next = this;
    else if (parent) parent.firstChild = this;
    if (next) next.prev = this;
    else if (parent) parent.lastChild = this;
  }
}

/** The text node of a document that is one paragraph of plain text, as most messages are. */
export function soleText({ firstChild: paragraph }: MarkdownNode): MarkdownNode | undefined {
  const text = paragraph?.kind === 'paragraph' && !paragraph.next ? paragraph.firstChild : undefined;
  return text?.kind === 'text' && !text.next ? text : undefined;
}

/**
 * Visits all nodes of a document in reading order. `visit` may change the tree. When it returns a node, the walk
 * continues after that node and skips everything inside it.
 */
export function walk(document: MarkdownNode, visit: (node: MarkdownNode) => unknown) {
  for (let node: MarkdownNode | undefined = document; node; ) {
    const resumeAfter = visit(node);
    node = resumeAfter instanceof MarkdownNode ? following(resumeAfter) : (node.firstChild ?? following(node));
  }
  return document;
}

function following(node: MarkdownNode): MarkdownNode | undefined {
  return node.next ?? (node.parent && following(node.parent));
}
