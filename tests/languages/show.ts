/*
 * Takes screenshots of the app's screens in two window sizes for each language and gathers them in
 * one HTML page per language. `show` merges a language's texts over the English ones and runs
 * `takePictures` for both sizes at once. That signs in, follows the steps in `STOPS` and takes a
 * picture at each. The merged texts serve twice: `goTo` finds elements by their wording, and
 * `isFrom` tells the app's texts from what people wrote. Cut-off texts, strays and unreached
 * screens are printed and don't end the run.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { PlainClient } from '@server/testing/plain_client';
import type { Page } from 'playwright';
import { readLanguage, SOURCES, straysFromGlossary } from '@/i18n/testing/check_catalogue';
import { withServer } from '../bench/with_server';
import buildOnce from '../build_once';
import { goTo, STOPS } from './tour';

const SIZES = [
  { width: 390, height: 844 },
  { width: 1024, height: 768 },
];

/** Makes a page of pictures for each language, and prints what is cut off or strays from its glossary. */
export async function show(tags: string[]) {
  await buildOnce();
  mkdirSync('build/languages', { recursive: true });
  for (const tag of tags) {
    // English is the source, so it has no catalogue to read here and no glossary check below.
    const language = tag === 'en' ? undefined : readLanguage(tag);
    // The later spread wins: an id without a translation keeps its English text, so a step can
    // still be found by it.
    const texts = { ...SOURCES, ...language?.catalogue };
    const figures = await Promise.all(SIZES.map((size) => takePictures(tag, texts, size)));
    const style = '<style>figure { display: inline-block; margin: 4px } img { height: 480px }</style>';
    writeFileSync(`build/languages/${tag}.html`, `<meta charset="utf-8">${style}${figures.flat().join('')}`);
    for (const stray of language ? straysFromGlossary(language) : [])
      console.log(`${tag}: glossary: ${stray.replaceAll('\n', ' ')}`);
    console.log(`${tag}: see build/languages/${tag}.html`);
  }
}

const takePictures = (tag: string, texts: Record<string, string>, size: { width: number; height: number }) =>
  withServer({ big: false }, async (page, url, app) => {
    const figures: string[] = [];
    async function take(name: string) {
      const picture = (await page.screenshot({ type: 'jpeg' })).toString('base64');
      figures.push(`<figure><figcaption>${name}</figcaption><img src="data:image/jpeg;base64,${picture}"></figure>`);
      const cut = (await textsCutOff(page)).filter((text) => isFrom(texts, text));
      for (const text of new Set(cut)) console.log(`${tag}: cut off in ${name} at ${size.width}: ${text}`);
    }

    page.setDefaultTimeout(30_000);
    await page.setViewportSize(size);
    // Runs before the page's own scripts at each load, so it has to be added before `goto`.
    await page.addInitScript((tag) => Object.defineProperty(navigator, 'languages', { value: [tag] }), tag);
    await (await PlainClient.signIn(url, 'ann')).ask('PUT', '/users/me/patch', { locale: tag });
    await page.goto(app.origin);
    await signIn(page, url, take);
    for (const [name, steps] of Object.entries(STOPS)) {
      // A stop that fails is still photographed, which shows where the way ended. The next one
      // begins at home again.
      await goTo(page, steps, texts).catch((error) =>
        console.log(`${tag}: ${name} wasn’t reached at ${size.width}: ${error}`),
      );
      await take(name);
    }
    return figures;
  });

async function signIn(page: Page, url: string, take: (name: string) => Promise<void>) {
  await page.getByTestId('server_form.server_url.input').fill(url);
  await page.getByTestId('server_form.server_display_name.input').fill('Harbour');
  await take('server');
  await page.getByTestId('server_form.connect.button').tap();
  await page.getByTestId('login_form.username.input').fill('ann');
  await page.getByTestId('login_form.password.input').fill('secret');
  await take('login');
  await page.getByTestId('login_form.signin.button').tap();
  await page.getByTestId('channel_list_header.plus.button').waitFor();
}

/** The texts of the screen in front that their box cuts off. `UnseenText`, which has no room at all, isn't meant. */
const textsCutOff = (page: Page) =>
  page.evaluate(() =>
    [...document.querySelectorAll('[dir]:not([inert] *)')].flatMap((element) => {
      // Small overhangs don't count: with a height of 20, content of 24 passes and 25 is cut.
      const isCut = element.scrollWidth > element.clientWidth + 1 || element.scrollHeight > element.clientHeight + 4;
      const isClipped = element.clientWidth > 1 && getComputedStyle(element).overflow !== 'visible';
      return isCut && isClipped && element.checkVisibility() ? (element.textContent ?? []) : [];
    }),
  );

/** Whether a text is one of the catalogue. What people have written may be cut off. */
const isFrom = (texts: Record<string, string>, shown: string) =>
  Object.values(texts).some((text) => {
    // "Hello {name}" matches whatever starts with "Hello ". A beginning of three characters or
    // fewer, as in "{count} new", would match too much, so such a text counts only when shown as
    // it stands.
    const [beginning = ''] = text.split('{');
    return text === shown || (text !== beginning && beginning.length > 3 && shown.startsWith(beginning));
  });
