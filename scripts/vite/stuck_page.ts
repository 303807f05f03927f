import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';
import { readCatalogues } from './catalogues.ts';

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
function content() {
  const english: Record<string, string> = JSON.parse(readFileSync('app/i18n/own_texts.json', 'utf8'));
  const translations = readCatalogues().filter(({ tag }) => !tag.startsWith('en'));

  /**
   * Of the texts in a `switch`, browsers show the first that is in their user's language, or in none. Where the styles
   * haven't come either, the texts stand above their pictures, which would cut them off.
   */
  function line(id: string) {
    const texts = translations.map(
      ({ tag, texts }) => texts[id] && `<text systemLanguage="${tag}">${texts[id]}</text>`,
    );
    return `<svg height="24" overflow="visible"><switch>${texts.filter(Boolean).join('')}<text>${english[id]}</text></switch></svg>`;
  }

  return `${line('mobile.start.failed')}${line('platform.stuck')}<a href="">${line('mobile.start.retry')}</a>`;
}
