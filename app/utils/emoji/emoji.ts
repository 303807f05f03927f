/** Finds emoji by the names that texts use. The tables behind it are long: load it on first use, with `import()`. */
import { EMOJI_DEFAULT_SKIN, type SkinCode, skinCodes } from '@/constants/emoji';
import type { ApiClientConfig } from '@/types/config';
import { fieldsOf } from '@/utils/values';
import { EmojiIndicesByAlias, EmojiIndicesByUnicode, Emojis, type SystemEmoji } from './tables';
import { isUnicodeEmoji } from './unicode_emoji';

export const isValidNamedEmoji = (name: string, customNames: readonly string[]): boolean =>
  EmojiIndicesByAlias.has(name) || customNames.includes(name);

const NAMED = /:[a-zA-Z0-9_+-]+:/g;

/** Whether the whole text is a name between colons, which may be that of no emoji. */
export const doesMatchNamedEmoji = (text: string): boolean => text.match(NAMED)?.[0] === text;

/** Whether the server lets people use custom emoji. @public */
export const isCustomEmojiEnabled = (config: ApiClientConfig | { value: ApiClientConfig }): boolean =>
  fieldsOf(fieldsOf(config).value ?? config).EnableCustomEmoji === 'true';

export const mapCustomEmojiNames = (customEmojis: readonly { name: string }[]) => customEmojis.map(({ name }) => name);

/** The name under which reactions and recent emoji are stored, whichever alias was used. */
export const getEmojiFirstAlias = (name: string): string =>
  Emojis[EmojiIndicesByAlias.get(name) ?? -1]?.short_names[0] || name;

/** If a built-in and a custom emoji share a name, the built-in one is found. */
export const getEmojiByName = <Custom extends { name: string }>(
  name: string,
  customEmojis: readonly Custom[],
): SystemEmoji | Custom | undefined =>
  Emojis[EmojiIndicesByAlias.get(name) ?? -1] ?? customEmojis.find((emoji) => emoji.name === name);

/** The emoji's skin tone, or that of the first person in it. Undefined if it doesn't come in tones. */
export const getSkin = (emoji: SystemEmoji): string | undefined =>
  emoji.skin_variations ? EMOJI_DEFAULT_SKIN : emoji.skins?.[0];

/** The name of the emoji's variant in that skin tone, or `name` itself if it has no such variant. */
export function withSkinTone(name: string, skinTone: SkinCode): string {
  const variant = `${name}_${skinCodes[skinTone]}`;
  return EmojiIndicesByAlias.has(variant) ? variant : name;
}

/** The names of all emoji that a user with that skin tone can search for, each once. */
export function getEmojis(skinTone: SkinCode, customEmojis: readonly { name: string }[]): string[] {
  const builtIn = Emojis.filter((emoji) => (getSkin(emoji) ?? skinTone) === skinTone);
  return [...new Set([...builtIn.flatMap(({ short_names }) => short_names), ...mapCustomEmojiNames(customEmojis)])];
}

/** Reads a message such as "+:smile:", which adds a reaction, or "-:smile:", which removes it. */
export function isReactionMatch(text: string, customEmojis: readonly { name: string }[]) {
  const [, sign, emoji] = /^([+-]):([^:\s]+):\s*$/.exec(text) ?? [];
  return emoji && getEmojiByName(emoji, customEmojis) ? { add: sign === '+', emoji } : null;
}

let sequencePattern: RegExp | undefined;

/** Finds whole sequences, such as flags. Their pattern takes long to compile, so that waits for the first emoji. */
function findSequences(text: string): string[] {
  if (!isUnicodeEmoji(text)) return [];
  // biome-ignore lint/complexity/useRegexLiterals: a literal is checked while the module loads.
  sequencePattern ??= new RegExp('\\p{RGI_Emoji}', 'gv');
  return text.match(sequencePattern) ?? [];
}

/** Patterns of text emoticons by the name of their emoji. An emoticon stands alone, between white space. */
const EMOTICONS = Object.entries({
  slightly_smiling_face: /:-?\)/,
  wink: /;-?\)/,
  open_mouth: /:o/i,
  scream: /:-o/i,
  smirk: /:-?]/,
  smile: /:-?d/i,
  stuck_out_tongue_closed_eyes: /x-d/i,
  stuck_out_tongue: /:-?p/i,
  rage: /:-?[[@]/,
  slightly_frowning_face: /:-?\(/,
  cry: /:[`'’]-?\(|:&#x27;\(|:&#39;\(/,
  confused: /:-?\//,
  confounded: /:-?s/i,
  neutral_face: /:-?\|/,
  flushed: /:-?\$/,
  mask: /:-x/i,
  heart: /<3|&lt;3/,
  broken_heart: /<\/3|&lt;&#x2F;3/,
}).map(([name, { source, flags }]) => ({ name, pattern: new RegExp(`(?:^|\\s)(?:${source})(?=$|\\s)`, `${flags}g`) }));

/** The name of the emoji for the first of `EMOTICONS` that the text contains. */
export const getEmoticonName = (text: string): string | undefined =>
  EMOTICONS.find(({ pattern }) => text.search(pattern) >= 0)?.name;

const MOST_JUMBO_EMOJI = 8;

/** Whether the message is nothing but a few emoji, which are then drawn large. */
export function hasJumboEmojiOnly(message: string, customEmojiNames: readonly string[]): boolean {
  if (/^\s*\w+(\s|$)/.test(message)) return false; // saves time: nearly every message begins with a plain word
  let count = 0;
  for (const [piece] of message.trim().matchAll(/[^ \n]+/g)) {
    const inPiece = countEmoji(piece, customEmojiNames);
    count += inPiece;
    if (!inPiece || count > MOST_JUMBO_EMOJI) return false;
  }
  return count > 0;
}

/** The number of emoji in the piece; 0 if it contains anything else. */
function countEmoji(piece: string, customNames: readonly string[]): number {
  if (doesMatchNamedEmoji(piece) && isValidNamedEmoji(piece.slice(1, -1), customNames)) return 1;
  const sequences = findSequences(piece);
  if (withoutSelectors(sequences.join('')) === withoutSelectors(piece)) return sequences.length;
  return isEmoticon(piece) ? 1 : 0;
}

/** Whether the whole text is an emoticon such as ":)". */
export const isEmoticon = (text: string): boolean => EMOTICONS.some(({ pattern }) => text.match(pattern)?.[0] === text);

/** Without the variation selectors that an iPhone's keyboard puts after many emoji that don't need them. */
const withoutSelectors = (text: string) => text.replaceAll('\uFE0F', '');

/** All that may stand for an emoji: names between colons, then text emoticons, then the emoji themselves. */
export const matchEmoticons = (text: string): string[] =>
  [NAMED, ...EMOTICONS.map(({ pattern }) => pattern)]
    .flatMap((pattern): string[] => text.match(pattern) ?? [])
    .concat(findSequences(text));

/** The names of all emoji that the texts contain in any form, each once. */
export function getValidEmojis(texts: readonly string[], customEmojis: readonly { name: string }[]): string[] {
  const customNames = new Set(mapCustomEmojiNames(customEmojis));
  return [...new Set(texts.flatMap((text) => getEmojiName(text, customNames) ?? []))];
}

export function getEmojiName(text: string, customNames: ReadonlySet<string>): string | undefined {
  const name = text.slice(1, -1);
  if (doesMatchNamedEmoji(text) && (EmojiIndicesByAlias.has(name) || customNames.has(name))) return name;
  const [sequence] = findSequences(text);
  if (!sequence) return getEmoticonName(text);
  const codePoints = Array.from(sequence, (char) => char.codePointAt(0)?.toString(16)).join('-');
  return Emojis[EmojiIndicesByUnicode.get(codePoints) ?? -1]?.short_name;
}
