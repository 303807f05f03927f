/** The built-in emoji. The list is long: load this module on first use, with `import()`. */
import emojis from './emoji.json';

export interface SystemEmoji {
  /** The first of `short_names`. */
  short_name: string;
  short_names: string[];
  /** The code points in hexadecimal, joined by "-". */
  image: string;
  category: string;
  /** The file of the picture, for an emoji without code points. */
  fileName?: string;
  /** Whether the emoji has variants in each skin tone. */
  skin_variations?: boolean;
  /** For a variant its skin tones: one for each person in the emoji. */
  skins?: string[];
}

export const Emojis: readonly SystemEmoji[] = emojis;

/** The place of each emoji in `Emojis`, by each of its aliases. */
export const EmojiIndicesByAlias: ReadonlyMap<string, number> = new Map(
  Emojis.flatMap(({ short_names }, index) => short_names.map((alias) => [alias, index] as const)),
);

/** The place of each emoji in `Emojis`, by its code points as in `image`. */
export const EmojiIndicesByUnicode: ReadonlyMap<string, number> = new Map(
  Emojis.flatMap(({ image }, index) => (image ? [[image, index] as const] : [])),
);

/** The characters of an emoji that has code points. */
export const charactersOf = ({ image }: SystemEmoji) =>
  String.fromCodePoint(...image.split('-').map((point) => Number.parseInt(point, 16)));
