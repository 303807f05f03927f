import axe from 'axe-core';
import type { Page } from 'playwright';
import { Preferences } from '@/constants';
import { getComponents } from '@/utils/theme/color';

declare global {
  interface Window {
    axe?: typeof axe;
  }
}

/** The themes' colours, as a browser writes them. */
const THEME_COLORS = new Set(
  Object.values(Preferences.THEMES)
    .flatMap((theme) => Object.values(theme))
    .map(getComponents)
    .map(({ red, green, blue }) => `rgb(${red}, ${green}, ${blue})`),
);

/**
 * Faint texts whose shades are settled. Each pattern matches the `line` that `runAxe` gives: the text's opacity, the
 * text, "<" and the text before it. The themes' own colours at full strength are settled too. Any other text that is
 * hard to read is a fault.
 */
const SETTLED = [
  // Texts that say less than the text beside them.
  /^0\.3 \(edited\) </,
  /^0\.5 .* < System$/,
  /^0\.6 (You were|added to|joined| by|bob|ann)/,
  /^0\.64 (\d+ repl|Follow)/,
  /^0\.7 \w+ is typing/,
  // A post that hasn't been sent, with its header.
  /^0\.5 (bob|ann|Lost in the fog) </,
  /^0\.38 /,
  // Notes at fields, options and headings, and the labels of small boxes.
  /^0\.5 (Describe how|Specify text)/,
  /^0\.(5|6) .*(minutes|hour|Today|This week) </,
  /^0\.56 (Add members|Set Header|Info|Favorite|Mute|Start Call) </,
  /^0\.6 Enter your login/,
  /^0\.64 (Welcome|A server is|Choose a display|or log in|When a channel is)/,
];

/** What keeps somebody with a screen reader, a keyboard, voice control or weak eyes from using what the page shows. */
export async function findBarriers(page: Page): Promise<string[]> {
  // Evaluated by the debugger, since the page's policy refuses a script element.
  if (!(await page.evaluate('"axe" in window'))) await page.evaluate(axe.source);
  const found = await page.evaluate(runAxe);
  return found.filter((one) => !isSettled(one)).map(({ id, line, html }) => `${id}: ${line}: ${html}`);
}

const isSettled = ({ id, color, line }: Awaited<ReturnType<typeof runAxe>>[number]) =>
  id === 'color-contrast' &&
  ((line.startsWith('1 ') && THEME_COLORS.has(color)) || SETTLED.some((settled) => settled.test(line)));

/** Runs in the page. */
async function runAxe() {
  const rules = { 'label-content-name-mismatch': { enabled: true } };
  const results = await window.axe?.run({ rules, resultTypes: ['violations'], elementRef: true });
  if (!results) throw new Error('The page has lost axe');
  return results.violations.filter(counts).flatMap(({ id, nodes }) =>
    nodes.map(({ element, html }) => {
      const color = element ? getComputedStyle(element).color : '';
      const line = `${opacityOf(color, element)} ${element?.textContent} < ${element?.previousElementSibling?.textContent}`;
      return { id, html, color, line };
    }),
  );

  /** Which of axe's findings count. A missing landmark does, though axe takes it lightly. */
  function counts({ id, impact }: axe.Result) {
    return impact === 'critical' || impact === 'serious' || id === 'landmark-one-main';
  }

  /** The opacity of the text's colour together with that of all elements around it. */
  function opacityOf(color: string, element?: HTMLElement | null) {
    let opacity = Number(/^rgba.* ([\d.]+)\)$/.exec(color)?.[1] ?? 1);
    for (let box = element; box; box = box.parentElement) opacity *= Number(getComputedStyle(box).opacity);
    return Math.round(opacity * 100) / 100;
  }
}
