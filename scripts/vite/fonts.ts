import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import type { Plugin } from 'vite';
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

/** Metropolis lacks letters of these languages, and a heading isn't to change its font within a word. */
const HEADING_FONT = `:root { --heading-font: Metropolis }
:root:is(:lang(bg), :lang(ro), :lang(ru), :lang(uk), :lang(vi)) { --heading-font: OpenSans }`;

/** Left to themselves, browsers break lines within any word of these languages. */
const LINE_BREAKS = ':root:lang(ja) { word-break: auto-phrase } :root:lang(ko) { word-break: keep-all }';

/** The scripts of the app's languages, as far as the fonts have them. */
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
      return [...Object.entries(FAMILIES).flatMap(facesOf), iconFace, HEADING_FONT, LINE_BREAKS].join('\n');
    },
    transform: (css, id) => (FORMULA_SHEET.test(id) ? { code: css.replace(OLDER_FILES, ''), map: null } : undefined),
  };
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
