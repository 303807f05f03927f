/** Rules for markdown-it that add mentions, emoji and the like. Each pushes a token with its node in `meta`. */
import type { MarkdownIt, StateInline } from 'markdown-it';
import { reEmoji, reEmoticon } from '@/constants/emoji';
import { getEmoticonName } from '@/utils/emoji/emoji';
import { MarkdownNode, type NodeFields, type NodeKind } from './node';

export function addInlineRules({ inline: { ruler } }: MarkdownIt) {
  ruler.at('text', wordsOrGap);
  ruler.before('text', 'chat', chatNode);
  ruler.before('image', 'sized_image', sizedImage);
}

/** Letters that a name may hold. In scripts without blanks, the sentence may go on right behind a mention. */
const LETTER = String.raw`[\p{L}--[\p{scx=Han}\p{scx=Hiragana}\p{scx=Katakana}\p{scx=Hangul}\p{scx=Thai}]]`;
/** Letters without capitals may stand right before a mention: the Arabic "and" does, as in و@ann. */
const OUTSIDE_WORD = String.raw`(?<![\p{LC}\d]_*)`;
/** Hebrew puts "to" or "in" and a hyphen right before a foreign word, as in ל-ann@example.com. */
const NO_HYPHEN = String.raw`(?<!(?<!\p{Lo})-)`;
const ADDRESS = String.raw`[^\s<>"\x60]+`;

interface Syntax {
  /** Matches every character with which this syntax may begin. */
  first: RegExp;
  pattern: RegExp;
  /** Whether this may occur in the text of a link. True for nodes that can't be pressed themselves. */
  inLink?: boolean;
  /** Makes the node. Its `literal` tells how much of the source has been read. */
  read: (written: string, state: StateInline) => MarkdownNode | undefined;
}

const here = (source: string, flags = 'iv') => new RegExp(source, `${flags}y`);

const SYNTAXES: Syntax[] = [
  {
    first: /@/,
    pattern: here(String.raw`${OUTSIDE_WORD}@[${LETTER}\w][${LETTER}\w.\-]*`),
    read: (written, state) => named('at_mention', withoutClosingEmphasis(written, state)),
  },
  {
    first: /~/,
    pattern: here(String.raw`${OUTSIDE_WORD}~[a-zİ\d][\wİ\-]*`),
    read: (written, state) => named('channel_link', withoutClosingEmphasis(written, state)),
  },
  {
    first: /#/,
    pattern: here(
      String.raw`${OUTSIDE_WORD}(?<![&#\/])#\p{L}(?:[\p{L}\p{M}\p{N}\p{Join_Control}_.\-]*[\p{L}\p{M}\p{N}])?`,
    ),
    read: (written) => named('hashtag', written),
  },
  {
    first: /:/,
    // The pattern doesn't match the minutes in "10:30: lunch".
    pattern: here(`(?<!\\d)${reEmoji.source.slice(1)}`, 'i'),
    inLink: true,
    read: (written) => named('emoji', written, written.slice(1, -1).toLowerCase()),
  },
  {
    first: /[:;<&x]/i,
    pattern: here(`(?<![^\\s*_~])${reEmoticon.source.slice(1)}`, 'i'),
    inLink: true,
    read(written) {
      const name = getEmoticonName(written);
      return name ? named('emoji', written, name) : undefined;
    },
  },
  {
    first: /\$/,
    // The pattern doesn't match between two prices, as in "$5 or $6" or "$5-$6".
    pattern: here(String.raw`(?<![\w$])\$(?!\s)(?:\\.|[^\\$\x60\n])+(?<!\s)\$(?![\w$])`, ''),
    inLink: true,
    read: (written) => named('latex_inline', written, written.slice(1, -1)),
  },
  {
    first: /[a-z]/i,
    pattern: here(String.raw`(?:[a-z][a-z\d+\-]{0,31}:\/\/|mailto:|tel:(?=[+\d]))${ADDRESS}`, 'i'),
    read: (written) => bareLink(written, ''),
  },
  {
    first: /w/i,
    pattern: here(String.raw`(?<![.\/@])${NO_HYPHEN}www\d{0,3}\.(?=[\p{L}\d])${ADDRESS}`),
    read: (written) => bareLink(written, 'http://'),
  },
  {
    first: /[a-z\d]/i,
    pattern: here(
      String.raw`(?<![\p{LC}.+])${NO_HYPHEN}[\w.+\-]{1,64}@(?:[a-z\d\-]{1,63}\.){1,8}[a-z]{2,24}(?![a-z\d])`,
    ),
    read: (written) => bareLink(written, 'mailto:'),
  },
];

/**
 * Words that a blank follows are matched together, since no address begins in them. The last part is the emoji of the
 * key "*": its first character would otherwise begin emphasis.
 */
const WORDS_OR_GAP = /(?:[a-z\d]+(?:'[a-z]*)?[,.:;!?]* +)+|[a-z\d]+|[^!-~\n]+|\*\uFE0F?\u20E3/iy;

/** Replaces the parser's own rule for plain text, which would read past the beginning of an address. */
function wordsOrGap(state: StateInline, silent: boolean) {
  const text = matchHere(WORDS_OR_GAP, state);
  if (!text) return false;
  if (!silent) state.pending += text;
  state.pos += text.length;
  return true;
}

/**
 * In silent mode markdown-it is looking for the end of a link's text. This rule then matches nothing, so that it can't
 * hide that end.
 */
function chatNode(state: StateInline, silent: boolean) {
  if (silent) return false;
  const character = state.src.charAt(state.pos);
  const isInLink = state.level > 0;
  for (const { first, pattern, inLink, read } of SYNTAXES) {
    const written = first.test(character) && (inLink || !isInLink) && matchHere(pattern, state);
    const node = written && read(written, state);
    if (!node) continue;
    pushNode(state, node);
    state.pos += node.literal.length;
    return true;
  }
  return false;
}

function matchHere(pattern: RegExp, { src, pos, posMax }: StateInline) {
  pattern.lastIndex = pos;
  const match = pattern.exec(src)?.[0];
  return pattern.lastIndex <= posMax ? match : undefined;
}

function pushNode(state: StateInline, node: MarkdownNode) {
  state.push('node', '', 0).meta = { node };
}

const named = (kind: NodeKind, written: string, name = written.slice(1)) =>
  new MarkdownNode(kind, { literal: written, fields: { name } });

const UNDERSCORE = 0x5f;

/** In "_thanks, @ann_." the last underscore closes the emphasis, so it isn't part of the name. */
function withoutClosingEmphasis(written: string, { delimiters }: StateInline) {
  const name = /^.+[^_.-](?=_+[.-]*$)/.exec(written)?.[0];
  return name && delimiters.findLast(({ marker }) => marker === UNDERSCORE)?.open ? name : written;
}

function bareLink(written: string, scheme: string) {
  // What follows without a blank goes first: it may be long, and is read again for each address in it.
  const start = written.replace(WIDE_MARK, '').replace(SENTENCE, '');
  const address = withoutClosingMarks(withoutClosingMarks(start).replace(TURKISH_ENDING, ''));
  if (/^[^:]*:(?:\/\/)?$|^[a-z]+$/i.test(address)) return undefined;
  const link = new MarkdownNode('link', { literal: address, fields: { destination: scheme + address, isBare: true } });
  link.appendChild(new MarkdownNode('text', { literal: address }));
  return link;
}

/** East Asian punctuation, which is in no address, and all behind it. */
const WIDE_MARK = /[\u3000-\u303F\uFF01-\uFF0F\uFF1A-\uFF1F].*/;

/** The end of a word of an address, or of its host. */
const WORD_END = String.raw`(?<=[a-z\d]|^(?:[^\/]*\/\/)?[^\/]+\/)`;
/** A noun's endings in Korean. Those of the first kind may have others behind them, as in 에서도. */
const KOREAN_ENDINGS =
  '(?:에서?|으?로|까지|부터|만|하고|보다|처럼|와|과|이?라고)*' +
  '(?:을|를|은|는|이|가|의|도|이?나|이?랑|이?라는|이며|이죠|이?에요|예요|이?요|입니[다까]|(?:이고|이?라서|이?니까|인데|인가)요?)?';
/**
 * How a sentence goes on without a blank behind an address: in Japanese with Hiragana, in Korean with endings up to the
 * next blank. Other East Asian letters may belong to the address, but no name in it begins with を or 를.
 */
const SENTENCE = new RegExp(
  String.raw`(?<=\/)[を를].*|${WORD_END}(?:\p{scx=Hiragana}.*|(?=\p{scx=Hangul})${KOREAN_ENDINGS}\P{L}*$)`,
  'iu',
);

/** What Turkish puts behind an address, as in "https://example.com'a bak". An English "'s" may belong to the address. */
const TURKISH_ENDING = /['’](?:[nsy]?[aeıiuü]|n?[ıiuü]n|n?[dt][ae](?:n|ki)?|y?l[ae]|[dt][ıiuü]r)$/;

/** Marks of any script that end a sentence or a quotation, and the unseen ones that keep an address in its order. */
const CLOSING_MARK = /[\p{Terminal_Punctuation}\p{Quotation_Mark}\p{Bidi_Control}*_~…]/u;

/** Leaves out punctuation at the end of an address, and closing brackets that the address hasn't opened. */
function withoutClosingMarks(address: string) {
  const surplus = (opening: string, closing: string) => address.split(closing).length - address.split(opening).length;
  const unopened: Record<string, number> = { ')': surplus('(', ')'), ']': surplus('[', ']') };
  let end = address.length;
  for (; end > 0; end--) {
    const last = address.charAt(end - 1);
    const count = unopened[last] ?? 0;
    if (count > 0) unopened[last] = count - 1;
    else if (!CLOSING_MARK.test(last)) break;
  }
  return address.slice(0, end);
}

const OPENING = /\(\s*/y;
const SIZE_AND_CLOSING = /\s+=(\d*)x(\d*)(?:\s+(?:"[^"]*"|'[^']*'))?\s*\)/y;

/** Reads an image with a size: `![text](address =200x50)`. Either number may be missing. */
function sizedImage(state: StateInline, silent: boolean) {
  const { src, pos, posMax, md } = state;
  if (!src.startsWith('![', pos)) return false;
  const labelEnd = md.helpers.parseLinkLabel(state, pos + 1);
  OPENING.lastIndex = labelEnd + 1;
  if (labelEnd < 0 || !OPENING.test(src)) return false;
  const destination = md.helpers.parseLinkDestination(src, OPENING.lastIndex, posMax);
  SIZE_AND_CLOSING.lastIndex = destination.pos;
  const [, width, height] = (destination.ok && SIZE_AND_CLOSING.exec(src)) || [];
  if (!(width || height) || SIZE_AND_CLOSING.lastIndex > posMax) return false;

  const size: NodeFields['size'] = { width: Number(width) || undefined, height: Number(height) || undefined };
  const image = new MarkdownNode('image', { fields: { destination: destination.str, size } });
  image.appendChild(new MarkdownNode('text', { literal: src.slice(pos + 2, labelEnd) }));
  if (!silent) pushNode(state, image);
  state.pos = SIZE_AND_CLOSING.lastIndex;
  return true;
}
