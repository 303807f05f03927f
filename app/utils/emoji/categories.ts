import type { EMOJI_CATEGORY_ICONS, SkinCode } from '@/constants/emoji';
import { t } from '@/i18n/messages';
import { groupBy } from '@/utils/values';
import { getSkin, withSkinTone } from './emoji';
import { Emojis, type SystemEmoji } from './tables';

export type EmojiCategory = keyof typeof EMOJI_CATEGORY_ICONS;

export const CategoryMessage = {
  recent: { id: t('emoji_picker.recent'), defaultMessage: 'Recently Used' },
  'smileys-emotion': { id: t('emoji_picker.smileys-emotion'), defaultMessage: 'Smileys & Emotion' },
  'people-body': { id: t('emoji_picker.people-body'), defaultMessage: 'People & Body' },
  'animals-nature': { id: t('emoji_picker.animals-nature'), defaultMessage: 'Animals & Nature' },
  'food-drink': { id: t('emoji_picker.food-drink'), defaultMessage: 'Food & Drink' },
  'travel-places': { id: t('emoji_picker.travel-places'), defaultMessage: 'Travel & Places' },
  activities: { id: t('emoji_picker.activities'), defaultMessage: 'Activities' },
  objects: { id: t('emoji_picker.objects'), defaultMessage: 'Objects' },
  symbols: { id: t('emoji_picker.symbols'), defaultMessage: 'Symbols' },
  flags: { id: t('emoji_picker.flags'), defaultMessage: 'Flags' },
  custom: { id: t('emoji_picker.custom'), defaultMessage: 'Custom' },
} satisfies Record<EmojiCategory, object>;

/** In the order of the picker. The emoji of the skin tones themselves are in none of these categories. */
export const CategoryNames: readonly EmojiCategory[] = [
  'recent',
  'smileys-emotion',
  'people-body',
  'animals-nature',
  'food-drink',
  'travel-places',
  'activities',
  'objects',
  'symbols',
  'flags',
  'custom',
];

/** The skin tones, the darkest first, with their names. */
export const TONES = [
  { code: '1F3FF', id: t('emoji_skin.dark_skin_tone'), defaultMessage: 'dark skin tone' },
  { code: '1F3FE', id: t('emoji_skin.medium_dark_skin_tone'), defaultMessage: 'medium dark skin tone' },
  { code: '1F3FD', id: t('emoji_skin.medium_skin_tone'), defaultMessage: 'medium skin tone' },
  { code: '1F3FC', id: t('emoji_skin.medium_light_skin_tone'), defaultMessage: 'medium light skin tone' },
  { code: '1F3FB', id: t('emoji_skin.light_skin_tone'), defaultMessage: 'light skin tone' },
  { code: 'default', id: t('emoji_skin.default'), defaultMessage: 'default skin tone' },
] as const;

/** The names of the category's built-in emoji: first those without skin tones, then the others in the given one. */
export function getEmojisOfCategory(category: EmojiCategory, skinTone: SkinCode): string[] {
  const emojis = Emojis.filter((emoji) => emoji.category === category);
  return [
    ...emojis.filter((emoji) => !getSkin(emoji)).map(({ short_name }) => short_name),
    ...emojis.filter((emoji) => emoji.skin_variations).map(({ short_name }) => withSkinTone(short_name, skinTone)),
  ];
}

/** The English name of the category with the skin tones themselves. @public */
export const ComponentCategory = 'Component';

/** The ids of the categories' texts. @public */
export const CategoryTranslations: ReadonlyMap<string, string> = /* @__PURE__ */ idsOfCategories();

/** The ids of the skin tones' names. @public */
export const SkinTranslations: ReadonlyMap<SkinCode, string> = /* @__PURE__ */ bySkin(({ id }) => id);

/** The places of emoji in `Emojis`, by category. */
type Indices = ReadonlyMap<string, readonly number[]>;

/** With all variants in skin tones. @public */
export const AllEmojiIndicesByCategory: Indices = /* @__PURE__ */ indicesOf(() => true);

/** The emoji that don't come in skin tones. */
export const EmojiIndicesByCategoryNoSkin: Indices = /* @__PURE__ */ indicesOf((emoji) => !getSkin(emoji));

/** The emoji that come in skin tones, by tone. */
export const EmojiIndicesByCategoryAndSkin: ReadonlyMap<SkinCode, Indices> = /* @__PURE__ */ bySkin(({ code }) =>
  indicesOf((emoji) => getSkin(emoji) === code),
);

/** For each skin tone the categories of the picker: first the emoji without tones, then those in this one. @public */
export const EmojiIndicesByCategory: ReadonlyMap<SkinCode, Indices> = /* @__PURE__ */ bySkin(({ code }) => {
  const inTone = EmojiIndicesByCategoryAndSkin.get(code);
  return new Map(
    CategoryNames.map((name) => [
      name,
      [...(EmojiIndicesByCategoryNoSkin.get(name) ?? []), ...(inTone?.get(name) ?? [])],
    ]),
  );
});

function idsOfCategories() {
  const ids = CategoryNames.map((name): [string, string] => [name, CategoryMessage[name].id]);
  return new Map(ids.toSpliced(1, 0, ['searchResults', t('emoji_picker.searchResults')]));
}

function bySkin<Value>(make: (tone: (typeof TONES)[number]) => Value) {
  return new Map(TONES.toReversed().map((tone) => [tone.code, make(tone)]));
}

function indicesOf(isWanted: (emoji: SystemEmoji) => boolean): Indices {
  const entries = Emojis.flatMap((emoji, index) => (isWanted(emoji) ? [{ category: emoji.category, index }] : []));
  const groups = groupBy(entries, ({ category }) => category);
  return new Map([...groups].map(([category, group]) => [category, group.map(({ index }) => index)]));
}
