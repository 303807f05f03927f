/** The built-in emoji. The list is long: load this module on first use, with `import()`. */
import emojis from './emoji.json';

export interface SystemEmoji {
  /** The main one of its aliases. */
  short_name: string;
  short_names: string[];
  /** Code points in hexadecimal, joined by "-". */
  image: string;
  category: string;
  /** Of the picture that it has in place of code points. */
  fileName?: string;
  /** There are variants of it in each skin tone. */
  skin_variations?: boolean;
  /** A variant's tones; more than one where there are several people. */
  skins?: string[];
}

export const Emojis: readonly SystemEmoji[] = emojis;

/** By each of its aliases, where an emoji stands in `Emojis`. */
export const EmojiIndicesByAlias: ReadonlyMap<string, number> = new Map(
  Emojis.flatMap(({ short_names }, index) => short_names.map((alias) => [alias, index] as const)),
);

/** The same by its code points, as `image` has them. */
export const EmojiIndicesByUnicode: ReadonlyMap<string, number> = new Map(
  Emojis.flatMap(({ image }, index) => (image ? [[image, index] as const] : [])),
);

/** Of an emoji that has code points. */
export const charactersOf = ({ image }: SystemEmoji) =>
  String.fromCodePoint(...image.split('-').map((point) => Number.parseInt(point, 16)));
