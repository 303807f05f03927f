/** Parses a text into a tree of `MarkdownNode`. markdown-it only provides the tokens; its HTML is never used. */
import createParser, { type Env, type MarkdownIt, type StateBlock, type Token } from 'markdown-it';
import cjkFriendly from 'markdown-it-cjk-friendly';
import { addInlineRules } from './inline_rules';
import { MarkdownNode, type NodeFields, type NodeKind, walk } from './node';

/** The parser silently drops what is nested more deeply than this. */
const MAX_DEPTH = 100;
/** How many nodes all kept trees may have together: about a thousand ordinary messages. */
const MAX_KEPT_NODES = 10_000;

/** Matches words with simple punctuation, which most messages are. The parser would make a single text of them too. */
const PLAIN = /^(?=\p{L})(?:[\p{L}\d]+(?:'\p{L}*)?[,.:;!?]*(?: (?=[\p{L}\d])|$))+$/v;

/** The trees of the texts that were parsed last. The one that was used last is the last entry. */
const kept = new Map<string, { document: MarkdownNode; nodes: number }>();
let keptNodes = 0;
let parser: MarkdownIt | undefined;
let parserWithoutDefinitions: MarkdownIt | undefined;

/** The tree is kept and shared by all callers, so change only a copy of it. Throws if the text is nested too deeply. */
export function parseMarkdown(text: string): MarkdownNode {
  const known = kept.get(text);
  const entry = known ?? parseAndCount(text);
  kept.delete(text);
  if (!known) makeRoom(entry.nodes);
  kept.set(text, entry);
  return entry.document;
}

function makeRoom(wanted: number) {
  keptNodes += wanted;
  for (const [text, { nodes }] of kept) {
    if (keptNodes <= MAX_KEPT_NODES) return;
    kept.delete(text);
    keptNodes -= nodes;
  }
}

function parseAndCount(text: string) {
  const document = new MarkdownNode('document');
  if (PLAIN.test(text)) {
    const paragraph = new MarkdownNode('paragraph');
    paragraph.appendChild(new MarkdownNode('text', { literal: text }));
    document.appendChild(paragraph);
  } else {
    parser ??= createChatParser();
    addTokens(document, readTokens(parser, text), { rootDepth: 0, md: parser });
  }
  // A long text may be a single node, so its length counts too.
  let nodes = Math.floor(text.length / 100);
  walk(document, () => nodes++);
  return { document, nodes };
}

/**
 * Markdown hides definitions such as "[Docs]: https://example.com", which give links elsewhere in the text their address.
 * If there are no such links, somebody has just written that, so it is shown. Comments such as "[//]: # (draft)" stay
 * hidden: they define links to nowhere.
 */
function readTokens(md: MarkdownIt, text: string) {
  const found: Env = {};
  const tokens = md.parse(text, found);
  const isWritten = Object.values(found.references ?? {}).some(({ href }) => !['', '#'].includes(href));
  if (!isWritten || tokens.some(refersToDefinition)) return tokens;
  parserWithoutDefinitions ??= createParserWithoutDefinitions();
  return parserWithoutDefinitions.parse(text, {});
}

const DEFINITION = /^\[[^\]]+\]:/;
const COMMENT = /^\[[^\]]+\]: *(?:#|<>)(?: +(?:\(.*\)|".*"|'.*'))? *$/;

function createParserWithoutDefinitions() {
  const created = createChatParser().disable('reference');
  created.block.ruler.before('paragraph', 'comment', skipComment, { alt: ['paragraph'] });
  return created;
}

/** Skips a comment at the beginning of a paragraph, or below another definition there. */
function skipComment(state: StateBlock, line: number) {
  const textOf = (at: number) => state.src.slice(Number(state.bMarks[at]) + Number(state.tShift[at]), state.eMarks[at]);
  const isWithin = state.parentType === 'paragraph';
  const isComment = COMMENT.test(textOf(line)) && (!isWithin || DEFINITION.test(textOf(line - 1)));
  if (isComment) state.line = line + 1;
  return isComment;
}

const refersToDefinition = ({ meta, children }: Token): boolean =>
  meta?.label !== undefined || (children?.some(refersToDefinition) ?? false);

function createChatParser() {
  const created = createParser({ html: true, maxNesting: MAX_DEPTH });
  // Links are kept as they were written. `tryOpenURL` decides whether an address may be opened.
  created.validateLink = () => true;
  created.normalizeLink = (address) => address;
  created.normalizeLinkText = (address) => address;
  created.use(cjkFriendly); // Its usual rule wants a blank where East Asian languages have none, as in **「重要」**な.
  addInlineRules(created);
  return created;
}

function addTokens(
  root: MarkdownNode,
  tokens: readonly Token[],
  { rootDepth, md }: { rootDepth: number; md: MarkdownIt },
) {
  let parent = root;
  let depth = rootDepth;
  for (const token of tokens) {
    if (token.tag === 'thead' || token.tag === 'tbody') continue;
    depth += token.nesting;
    if (depth >= MAX_DEPTH) throw new Error('The text is nested too deeply');
    if (token.nesting < 0) {
      if (parent.kind === 'table_row' && !parent.fields.isHeader) dropEmptyEnd(parent);
      parent = parent.parent ?? root;
      continue;
    }
    const node = toNode(token, parent, md);
    if (node) parent.appendChild(node);
    if (token.children) addTokens(node ?? parent, token.children, { rootDepth: node ? depth + 1 : depth, md });
    if (node && token.nesting > 0) parent = node;
  }
}

/** The parser fills short rows up with empty cells: under a wide header, with tens of thousands. */
function dropEmptyEnd(row: MarkdownNode) {
  while (row.lastChild && !row.lastChild.firstChild) row.lastChild.unlink();
}

/** The kinds of nodes by the types of the parser's tokens. */
const KINDS: Readonly<Record<string, NodeKind>> = {
  paragraph_open: 'paragraph',
  heading_open: 'heading',
  bullet_list_open: 'list',
  ordered_list_open: 'list',
  list_item_open: 'item',
  blockquote_open: 'block_quote',
  code_block: 'code_block',
  fence: 'code_block',
  html_block: 'html_block',
  hr: 'thematic_break',
  table_open: 'table',
  tr_open: 'table_row',
  th_open: 'table_cell',
  td_open: 'table_cell',
  text: 'text',
  text_special: 'text',
  code_inline: 'code',
  em_open: 'emph',
  strong_open: 'strong',
  s_open: 'del',
  link_open: 'link',
  image: 'image',
  html_inline: 'html_inline',
  hardbreak: 'hard_break',
  softbreak: 'soft_break',
};

function toNode(token: Token, parent: MarkdownNode, md: MarkdownIt) {
  if (token.meta?.node instanceof MarkdownNode) return token.meta.node;
  const kind = KINDS[token.type];
  if (!kind || (kind === 'text' && !token.content)) return undefined;
  return new MarkdownNode(kind, {
    literal: kind === 'image' ? '' : token.content,
    fields: fieldsOf(token, parent, md),
  });
}

const ALIGNMENTS = ['left', 'center', 'right'] as const;

function fieldsOf(token: Token, parent: MarkdownNode, md: MarkdownIt): NodeFields | undefined {
  switch (token.type) {
    case 'heading_open':
      return { level: Number(token.tag.slice(1)) };
    case 'ordered_list_open':
      return { start: Number(token.attrGet('start') ?? 1) };
    case 'fence':
      return { language: md.utils.unescapeAll(token.info).trim() };
    case 'tr_open':
      return { isHeader: !parent.firstChild };
    case 'th_open':
    case 'td_open':
      return { align: ALIGNMENTS.find((side) => token.attrGet('style') === `text-align:${side}`) };
    case 'link_open':
    case 'image':
      return { destination: String(token.attrGet('href') ?? token.attrGet('src')) };
    default:
      return undefined;
  }
}
