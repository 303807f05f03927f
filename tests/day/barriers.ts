import axe from 'axe-core';
import type { Page } from 'playwright';

/** A theme's colours, and how faint a text is in them, are given. */
const RULES = { 'color-contrast': { enabled: false }, 'label-content-name-mismatch': { enabled: true } };

/** That the page has its landmark counts, though axe takes it lightly. */
const counts = ({ id, impact }: axe.Result) =>
  impact === 'critical' || impact === 'serious' || id === 'landmark-one-main';

/** What keeps somebody with a screen reader, a keyboard or voice control from using what the page shows. */
export async function findBarriers(page: Page): Promise<string[]> {
  // The page's policy refuses a script element, but not what its debugger runs.
  if (!(await page.evaluate('"axe" in window'))) await page.evaluate(axe.source);
  const options = JSON.stringify({ rules: RULES, resultTypes: ['violations'] } satisfies axe.RunOptions);
  const violations = await page.evaluate<axe.Result[]>(`axe.run(${options}).then(({ violations }) => violations)`);
  return violations.filter(counts).flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}
