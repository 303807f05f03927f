import arimo from '@expo-google-fonts/arimo/400Regular/Arimo_400Regular.ttf?url';
import arimoItalic from '@expo-google-fonts/arimo/400Regular_Italic/Arimo_400Regular_Italic.ttf?url';
import arimoBold from '@expo-google-fonts/arimo/700Bold/Arimo_700Bold.ttf?url';
import korean from '@expo-google-fonts/nanum-gothic/400Regular/NanumGothic_400Regular.ttf?url';
import emojis from '@expo-google-fonts/noto-emoji/400Regular/NotoEmoji_400Regular.ttf?url';
import hindi from '@expo-google-fonts/noto-sans-devanagari/400Regular/NotoSansDevanagari_400Regular.ttf?url';
import thai from '@expo-google-fonts/noto-sans-thai/400Regular/NotoSansThai_400Regular.ttf?url';
import tinos from '@expo-google-fonts/tinos/400Regular/Tinos_400Regular.ttf?url';
import tinosItalic from '@expo-google-fonts/tinos/400Regular_Italic/Tinos_400Regular_Italic.ttf?url';
import tinosBold from '@expo-google-fonts/tinos/700Bold/Tinos_700Bold.ttf?url';
import { Resvg } from '@resvg/resvg-wasm';
import signs from 'dejavu-fonts-ttf/ttf/DejaVuSans.ttf?url';
import mono from 'dejavu-fonts-ttf/ttf/DejaVuSansMono.ttf?url';
// Its package names no fonts to import.
import chinese from '/node_modules/@embedpdf/fonts-sc/fonts/NotoSansHans-Regular.otf?url';
import type { Step } from './drawing.worker';

interface Font {
  family: string;
  file: string;
  letters: RegExp;
  /** What the font draws as one sign. `Resvg` loses letters of such a text if it needs several fonts. */
  joined?: RegExp;
}

/** Fonts for letters that Arimo may lack. The last one has signs of all kinds, Arabic and Hebrew. */
const OTHERS: Font[] = [
  { family: 'Noto Emoji', file: emojis, letters: /\p{Emoji_Presentation}/u },
  {
    family: 'Noto Sans S Chinese',
    file: chinese,
    letters: /[\p{scx=Han}\p{scx=Hira}\p{scx=Kana}\uff00-\uffef]/u,
    joined: /f[fil]|——/,
  },
  { family: 'NanumGothic', file: korean, letters: /\p{scx=Hang}/u },
  { family: 'Noto Sans Thai', file: thai, letters: /\p{scx=Thai}/u },
  { family: 'Noto Sans Devanagari', file: hindi, letters: /\p{scx=Deva}/u, joined: /\p{sc=Deva}/u },
  {
    family: 'DejaVu Sans',
    file: signs,
    letters: /[^\0-\u052f\u1e00-\u1eff\u2000-\u2064\u20a0-\u20be\u2190-\u2195]/u,
    joined: /f[fil]|ل[آأإا]|[\u0300-\u036f\u0591-\u05c7\u064b-\u065f]/,
  },
];
/** Long texts in Chinese have some 3000. Checking all that there are would take a gigabyte. */
const MOST_LETTERS = 10_000;
/** No font has it: what shows in its place is what shows for each missing letter. */
const MISSING = '\u{10fffd}';

/**
 * Loads what `Resvg` needs for the texts of a drawing (SVG), since it knows no fonts of the device, and looks whether the
 * fonts have all letters.
 */
export async function fontsFor(drawing: string, texts: string[], tell: (step: Step) => void) {
  const wanted = [...lettersByFont(texts)];
  const isBold = /bold|[6-9]00/.test(drawing);
  // Browsers show a text in such a font, too, if it names none.
  const isSerif = /\bserif|Times/.test(drawing) || !/font-family|font:/.test(drawing);
  const isItalic = /italic|oblique/.test(drawing);
  const named = [arimo, isBold && arimoBold, isItalic && arimoItalic];
  if (isSerif) named.push(tinos, isBold && tinosBold, isItalic && tinosItalic);
  named.push(/DejaVu Sans Mono/.test(drawing) && mono, /DejaVu Sans(?! Mono)/.test(drawing) && !isBold && signs);
  tell({ step: 'loading', rare: wanted.map(([{ file }]) => file) });
  const others = await Promise.all(
    wanted.map(async ([{ family, file }, letters]) => ({ family, letters, content: await load(file) })),
  );
  const fontBuffers = await Promise.all(named.flatMap((file) => (texts.length && file ? [load(file)] : [])));
  tell({ step: 'drawing' });
  for (const { family, letters, content } of others) checkLetters(letters, family, content);
  fontBuffers.push(...others.map(({ content }) => content));
  return { fontBuffers, defaultFontFamily: isSerif ? 'Tinos' : 'Arimo' };
}

/** The fonts of `OTHERS` that the texts need, each with the letters that it must have. */
function lettersByFont(texts: string[]) {
  const fonts = new Map<Font, Set<string>>();
  for (const text of new Set(texts.filter((each) => /[^\0-\xff]/.test(each)))) {
    const letters = new Set(text);
    for (const letter of letters) {
      const font = OTHERS.find((other) => other.letters.test(letter));
      if (!font || letter <= '\xff') continue;
      const all = fonts.get(font) ?? new Set();
      for (const needed of font.joined?.test(text) ? letters : [letter]) all.add(needed);
      fonts.set(font, all);
    }
  }
  return fonts;
}

async function load(file: string) {
  const answer = await fetch(file);
  if (!answer.ok) throw new Error(`${file} can't be loaded`);
  return new Uint8Array(await answer.arrayBuffer());
}

/** Fails if the font lacks one of the letters. */
function checkLetters(letters: Set<string>, family: string, content: Uint8Array) {
  if (letters.size > MOST_LETTERS) throw new Error('Too many letters');
  const texts = [MISSING, ...letters].map((letter) => `<text y="9">&#${letter.codePointAt(0)};</text>`);
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9">${texts.join('')}</svg>`;
  const resvg = new Resvg(drawing, { font: { fontBuffers: [content], defaultFontFamily: family } });
  const [missing = '', ...outlines] = resvg.toString().match(/ d="[^"]*"/g) ?? [];
  resvg.free();
  if (outlines.includes(missing)) throw new Error(`${family} lacks letters`);
}
