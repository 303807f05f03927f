import { EMOJI_CATEGORY_ICONS, EMOJI_ROW_MARGIN, EMOJI_SIZE, type SkinCode } from '@/constants/emoji';
import type { GlyphName } from '@/constants/glyphs';
import { t } from '@/i18n/messages';
import { slicesOf } from '@/utils/async/slices';
import { CategoryMessage, CategoryNames, type EmojiCategory, getEmojisOfCategory } from '@/utils/emoji/categories';

export const SECTION_HEADER_HEIGHT = 28;
export const ROW_HEIGHT = EMOJI_SIZE + EMOJI_ROW_MARGIN;
export const DEFAULT_ROW_HEIGHT = ROW_HEIGHT + EMOJI_ROW_MARGIN;

interface Heading {
  key: string;
  message: { id: string; defaultMessage: string };
  icon: GlyphName;
}

type Content =
  ({ type: 'section' } & Heading) | { type: 'row'; key: string; names: string[] } | { type: 'default'; key: string };

/** The position of an item in the list, and its height. */
type Position = { index: number; offset: number; length: number };

export type Item = Content & Position;
export type Section = Heading & Position;

interface Choices {
  customNames: readonly string[];
  recentNames: readonly string[];
  /** Whether there is an icon to choose instead of an emoji, as in `DefaultChoice`. */
  hasDefault: boolean;
  skinTone: SkinCode;
  columns: number;
}

const HEIGHTS = { section: SECTION_HEADER_HEIGHT, row: ROW_HEIGHT, default: DEFAULT_ROW_HEIGHT };

export const DEFAULT_MESSAGE = { id: t('emoji_picker.default'), defaultMessage: 'Default' };

const DEFAULT_SECTION: Content[] = [
  { type: 'section', key: 'default', message: DEFAULT_MESSAGE, icon: 'bookmark-outline' },
  { type: 'default', key: 'default-0' },
];

/** The headers and rows of the list with their exact positions, so that the list can scroll to rows not yet drawn. */
export function layOutSections(choices: Choices) {
  const contents = [
    ...(choices.hasDefault ? DEFAULT_SECTION : []),
    ...CategoryNames.flatMap((category) => sectionOf(category, choices)),
  ];
  let height = 0;
  const items = contents.map((content, index): Item => {
    const position = { index, offset: height, length: HEIGHTS[content.type] };
    height += position.length;
    return { ...content, ...position };
  });
  return { items, height, sections: items.filter((item) => item.type === 'section') };
}

function sectionOf(key: EmojiCategory, choices: Choices): Content[] {
  const rows = slicesOf(namesIn(key, choices), choices.columns);
  if (!rows.length) return [];
  return [
    { type: 'section', key, message: CategoryMessage[key], icon: EMOJI_CATEGORY_ICONS[key] },
    ...rows.map((names, row): Content => ({ type: 'row', key: `${key}-${row}`, names })),
  ];
}

/** Recent emoji keep the skin tone in which they were used. */
function namesIn(category: EmojiCategory, { customNames, recentNames, skinTone }: Choices) {
  if (category === 'recent') return recentNames;
  return [...getEmojisOfCategory(category, skinTone), ...(category === 'custom' ? customNames : [])];
}
