import regular from '@expo-google-fonts/arimo/400Regular/Arimo_400Regular.ttf?url';
import italic from '@expo-google-fonts/arimo/400Regular_Italic/Arimo_400Regular_Italic.ttf?url';
import bold from '@expo-google-fonts/arimo/700Bold/Arimo_700Bold.ttf?url';
import emojis from '@expo-google-fonts/noto-emoji/400Regular/NotoEmoji_400Regular.ttf?url';
import { Resvg } from '@resvg/resvg-wasm';
import signs from 'dejavu-fonts-ttf/ttf/DejaVuSans.ttf?url';

const FAMILY = 'Arimo';
const NAMES = { defaultFontFamily: FAMILY, serifFamily: FAMILY, sansSerifFamily: FAMILY, monospaceFamily: FAMILY };
/** Letters that a font may lack. The others show by themselves, or can't be seen. */
const UNSURE = /[^\0-\xff\p{Z}\p{Cc}\p{Cf}\p{M}]/u;
/** No font has it: what shows in its place is what shows for each missing letter. */
const MISSING = '\u{10fffd}';
/** Makes one sign of several, such as a flag. In a line with letters of another font, `Resvg` would lose it. */
const JOINING = /(?!\ufe0f)\p{M}|[\u200d\u{1f1e6}-\u{1f1ff}\u{1f3fb}-\u{1f3ff}]/u;

/** Loads what `Resvg` needs for the texts of a drawing (SVG), since it knows no fonts of the device. */
export async function fontsFor(drawing: string, letters: string[]) {
  if (!letters.length) return { fontBuffers: [] };
  const isBold = /bold|[6-9]00/.test(drawing);
  const files = [regular, ...(isBold ? [bold] : []), ...(/italic|oblique/.test(drawing) ? [italic] : [])];
  const fontBuffers = await Promise.all(files.map(load));
  const unsure = letters.filter((letter) => UNSURE.test(letter));
  const others = letters.some((letter) => JOINING.test(letter)) ? [signs] : [signs, emojis];
  const isBadge = !isBold && /DejaVu/.test(drawing); // made for letters as wide as these
  for (const other of isBadge ? others : [undefined, ...others]) {
    const fonts = { ...NAMES, fontBuffers: other ? [...fontBuffers, await load(other)] : fontBuffers };
    if (hasAll(fonts, unsure)) return fonts;
  }
  throw new Error('Letters would be missing');
}

async function load(file: string) {
  const answer = await fetch(file);
  if (!answer.ok) throw new Error(`${file} can't be loaded`);
  return new Uint8Array(await answer.arrayBuffer());
}

function hasAll(font: { fontBuffers: Uint8Array[] }, letters: string[]) {
  const texts = [MISSING, ...letters].map((letter) => `<text y="9">${letter}</text>`);
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9">${texts.join('')}</svg>`;
  const [missing, ...outlines] = new Resvg(drawing, { font }).toString().match(/ d="[^"]*"/g) ?? [];
  return !outlines.includes(missing ?? '');
}
