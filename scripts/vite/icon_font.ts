import { existsSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { fileURLToPath } from 'node:url';
import svg2ttf from 'svg2ttf';
import SvgPath from 'svgpath';
import { FIRST_GLYPH, GLYPHS } from '../../app/constants/glyphs.ts';

const EM = 1000;
const ASCENT = 850;
/** The width and height of the square in which glyphs are drawn. */
const DRAWN = 24;

export function buildIconFont(family: string): Uint8Array {
  const glyphs = GLYPHS.map((name, index) => {
    const outline = new SvgPath(readOutline(name)).matrix([EM / DRAWN, 0, 0, -EM / DRAWN, 0, ASCENT]).toString();
    return `<glyph glyph-name="${name}" unicode="&#${FIRST_GLYPH + index};" horiz-adv-x="${EM}" d="${outline}"/>`;
  });
  const font = `<svg xmlns="http://www.w3.org/2000/svg"><defs><font id="${family}" horiz-adv-x="${EM}">
    <font-face font-family="${family}" units-per-em="${EM}" ascent="${ASCENT}" descent="${ASCENT - EM}"/>
    <missing-glyph horiz-adv-x="${EM}"/>${glyphs.join('')}</font></defs></svg>`;
  return svg2ttf(font, { ts: 0 }).buffer; // without a time, so that each build gives the same bytes
}

function readOutline(name: string): string {
  const own = fileURLToPath(new URL(`../../app/theme/glyphs/${name}.svg`, import.meta.url));
  const file = existsSync(own) ? own : createRequire(import.meta.url).resolve(`@mdi/svg/svg/${name}.svg`);
  const [, outline] = / d="([^"]+)"/.exec(readFileSync(file, 'utf8')) ?? [];
  if (!outline) throw new Error(`The glyph "${name}" has no outline`);
  return outline;
}
