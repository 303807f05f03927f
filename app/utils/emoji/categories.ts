import type { EMOJI_CATEGORY_ICONS, SkinCode } from '@/constants/emoji';
import { t } from '@/i18n/messages';
import { getSkin, withSkinTone } from './emoji';
import { Emojis } from './tables';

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

/** The names of the category's built-in emoji: first those without skin tones, then the others in the given one. */
export function getEmojisOfCategory(category: EmojiCategory, skinTone: SkinCode): string[] {
  const emojis = Emojis.filter((emoji) => emoji.category === category);
  return [
    ...emojis.filter((emoji) => !getSkin(emoji)).map(({ short_name }) => short_name),
    ...emojis.filter((emoji) => emoji.skin_variations).map(({ short_name }) => withSkinTone(short_name, skinTone)),
  ];
}
