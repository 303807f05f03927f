import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import { readCatalogues } from './catalogues.ts';
import { buildIconFont } from './icon_font.ts';

const MODULE = 'virtual:fonts.css';
const FOLDER = 'build/fonts';
const ICONS = 'glimmark-icons';

/** Font families by the names that styles use, each with style sheets of a package. */
const FAMILIES: Record<string, string[]> = {
  OpenSans: ['open-sans/400', 'open-sans/400-italic', 'open-sans/600', 'open-sans/700'],
  'OpenSans-SemiBold': ['open-sans/600'],
  'OpenSans-Bold': ['open-sans/700'],
  'OpenSans-Italic': ['open-sans/400-italic'],
  Metropolis: ['metropolis/400', 'metropolis/600'],
};

/** Letters that Open Sans has and Metropolis lacks. */
const NOT_IN_METROPOLIS =
  /[\p{Script=Cyrillic}\p{Script=Greek}ĈĉĊċĔĕĜĝĠġĤĥĦħĨĩĬĭĴĵĻļŊŋŎŏŜŝŦŧŨũŬŭ\u0180-\u024f\u1ea0-\u1ef1]/u;

/** Left to themselves, browsers break lines within any word of these languages. */
const LINE_BREAKS = ':root:lang(ja) { word-break: auto-phrase } :root:lang(ko) { word-break: keep-all }';

/** The scripts that come with the app. A text in another one shows in a font of the device. */
const WANTED = /files\/[a-z-]+?-(latin|latin-ext|cyrillic|greek|vietnamese)-\d/;

/**
 * The style sheet of formulas names its fonts in three formats. Two are left out, since every built file is stored on
 * every device.
 */
const FORMULA_SHEET = /\/katex\.css$/;
const OLDER_FILES = /, url\([^)]*\) format\("(?:woff|truetype)"\)/g;

/** Gives the app a style sheet that declares its fonts. Browsers fetch a file when a text first needs it. */
export function fonts(): Plugin {
  let root = '';
  return {
    name: 'fonts',
    enforce: 'pre',
    configResolved(config) {
      root = config.root;
    },
    resolveId: (id) => (id === MODULE ? `\0${MODULE}` : undefined),
    load(id) {
      if (id !== `\0${MODULE}`) return undefined;
      writeIconFont(join(root, FOLDER));
      return [...Object.entries(FAMILIES).flatMap(facesOf), iconFace, headingFont(), LINE_BREAKS].join('\n');
    },
    transform: (css, id) => (FORMULA_SHEET.test(id) ? { code: css.replace(OLDER_FILES, ''), map: null } : undefined),
  };
}

/** A heading isn't to change its font within a word: languages that Metropolis can't write whole have Open Sans. */
function headingFont() {
  const others = readCatalogues().filter(({ texts }) => NOT_IN_METROPOLIS.test(Object.values(texts).join('')));
  return `:root { --heading-font: Metropolis }
:root:is(${others.map(({ tag }) => `:lang(${tag})`)}) { --heading-font: OpenSans }`;
}

const iconFace = `@font-face {
  font-family: '${ICONS}';
  font-display: block;
  src: url(/${FOLDER}/${ICONS}.ttf) format('truetype');
}`;

/** The font faces as the packages declare them, under our names and without files for older browsers. */
function facesOf([family, sheets]: [string, string[]]): string[] {
  const require = createRequire(import.meta.url);
  return sheets.flatMap((sheet) => {
    const folder = `@fontsource/${sheet.split('/')[0]}`;
    const css = readFileSync(require.resolve(`@fontsource/${sheet}.css`), 'utf8');
    const faces = css.match(/@font-face \{.*?\}/gs) ?? [];
    return faces
      .filter((face) => WANTED.test(face))
      .map((face) =>
        face
          .replace(/font-family: .*?;/, `font-family: '${family}';`)
          .replace(/src: url\(\.\/(.*?)\).*?;/, `src: url(${folder}/$1) format('woff2');`),
      );
  });
}

/** Writes a new file and renames it, since another build may be reading the old one. */
function writeIconFont(folder: string) {
  const file = join(folder, `${ICONS}.ttf`);
  mkdirSync(folder, { recursive: true });
  writeFileSync(`${file}.${process.pid}`, buildIconFont(ICONS));
  renameSync(`${file}.${process.pid}`, file);
}
