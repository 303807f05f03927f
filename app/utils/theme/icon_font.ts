import type { Glyph } from '@platform/navigation/screen_options';
import { FIRST_GLYPH, GLYPHS, type GlyphName } from '@/constants/glyphs';

export const ICON_FONT = 'glimmark-icons';

const characters = new Map(GLYPHS.map((name, index) => [name, String.fromCharCode(FIRST_GLYPH + index)]));

/** The character that shows a glyph in the icon font. */
export const glyphCharacter = (name: GlyphName): string => characters.get(name) ?? '';

/** A glyph as the buttons of a top bar need it, since these take no components. */
export const getImageSourceSync = (name: GlyphName, size: number, color: string): Glyph => ({
  glyph: glyphCharacter(name),
  size,
  color,
  fontFamily: ICON_FONT,
});

/** The same as a promise. @public */
export const getImageSource = async (...glyph: Parameters<typeof getImageSourceSync>) => getImageSourceSync(...glyph);
