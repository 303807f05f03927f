/** How texts name the built-in emoji. The list behind it is long: load this module on first use, with `import()`. */
import { EMOJI_LIST } from './emoji_list';

const TONES = {
  light: '1f3fb',
  medium_light: '1f3fc',
  medium: '1f3fd',
  medium_dark: '1f3fe',
  dark: '1f3ff',
} as const;

const firstAliases = new Map<string, string>();
const namesByCodePoints = new Map<string, string>();

for (const line of EMOJI_LIST.trim().split('\n')) {
  const [points = '', ...names] = line.split(' ');
  const [name = ''] = names;
  for (const alias of names) firstAliases.set(alias, name);
  namesByCodePoints.set(points.replace('*', ''), name);
  if (!points.endsWith('*')) continue;
  for (const [tone, point] of Object.entries(TONES)) {
    const toned = `${name}_${tone}_skin_tone`;
    firstAliases.set(toned, toned);
    namesByCodePoints.set(points.replace('*', '').replace(/^([^-]+)(-fe0f)?/, `$1-${point}`), toned);
  }
}

/** The name by which reactions and recent emoji go, whichever alias was used. Custom emoji have only one. */
export const getEmojiFirstAlias = (name: string): string => firstAliases.get(name) ?? name;

const NAMED = /:[a-zA-Z0-9_+-]+:/g;
/** Whole sequences, such as families and flags. */
const SEQUENCES = /\p{RGI_Emoji}/gv;

/** Text emoticons stand alone, between white space. The first that matches names one. */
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

/** All that may stand for an emoji: names between colons, then text emoticons, then the emoji themselves. */
export const matchEmoticons = (text: string): string[] =>
  [NAMED, ...EMOTICONS.map(({ pattern }) => pattern), SEQUENCES].flatMap((pattern) => text.match(pattern) ?? []);

/** The names of the emoji that the texts stand for, each once. */
export function getValidEmojis(texts: readonly string[], customEmojis: readonly { name: string }[]): string[] {
  const customNames = new Set(customEmojis.map(({ name }) => name));
  return [...new Set(texts.flatMap((text) => getEmojiName(text, customNames) ?? []))];
}

function getEmojiName(text: string, customNames: ReadonlySet<string>): string | undefined {
  const name = text.slice(1, -1);
  if (text === `:${name}:` && (firstAliases.has(name) || customNames.has(name))) return name;
  const [sequence] = text.match(SEQUENCES) ?? [];
  if (!sequence) return EMOTICONS.find(({ pattern }) => text.search(pattern) >= 0)?.name;
  return namesByCodePoints.get(Array.from(sequence, (char) => char.codePointAt(0)?.toString(16)).join('-'));
}
