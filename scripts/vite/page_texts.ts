import { readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Plugin } from 'vite';

const CATALOGUES = 'app/i18n/catalogue';
/** An SVG `switch` that names a message and holds its English text. */
const SWITCH = /<switch data-message="([\w.]+)">/g;

/**
 * Gives the texts of the page itself in all languages. Of those in a `switch`, the browser shows the one in its user's
 * language, without any script.
 */
export function pageTexts(): Plugin {
  return {
    name: 'page-texts',
    transformIndexHtml: (html) => html.replace(SWITCH, (_, id: string) => `<switch>${translationsOf(id)}`),
  };
}

const translationsOf = (id: string) =>
  readdirSync(CATALOGUES)
    .filter((file) => file.endsWith('.json') && !file.startsWith('en'))
    .flatMap((file) => {
      const text: string = JSON.parse(readFileSync(join(CATALOGUES, file), 'utf8'))[id];
      return text ? `<text systemLanguage="${basename(file, '.json')}">${text}</text>` : [];
    })
    .join('');
