import { readdirSync, readFileSync } from 'node:fs';
import { basename } from 'node:path';
import type { Plugin } from 'vite';

const CATALOGUES = 'app/i18n/catalogue';

/** Fills the paragraph that the page shows when its scripts don't come. It works without any script. */
export function stuckPage(): Plugin {
  let text: string | undefined; // read once: a run of the component tests asks for hundreds of pages
  return {
    name: 'stuck-page',
    watchChange() {
      text = undefined;
    },
    transformIndexHtml(html) {
      text ??= content();
      return html.replace('<p id="stuck"></p>', () => `<p id="stuck">${text}</p>`);
    },
  };
}

/** The empty address is that of the page, with the link that has opened it. */
const content = () =>
  `${line('mobile.start.failed')}${line('platform.stuck')}<a href="">${line('mobile.start.retry')}</a>`;

/** Of the texts in a `switch`, browsers show the first that is in their user's language, or in none. */
function line(id: string) {
  const languages = readdirSync(CATALOGUES).filter((file) => file.endsWith('.json') && !file.startsWith('en'));
  const translations = languages.flatMap((file) => {
    const text = readText(`${CATALOGUES}/${file}`, id);
    return text ? `<text systemLanguage="${basename(file, '.json')}">${text}</text>` : [];
  });
  const english = readText('app/i18n/own_texts.json', id);
  return `<svg><switch>${translations.join('')}<text>${english}</text></switch></svg>`;
}

const readText = (file: string, id: string): string | undefined => JSON.parse(readFileSync(file, 'utf8'))[id];
