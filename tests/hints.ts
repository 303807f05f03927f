import type { Page } from 'playwright';

/** Closes the hints of a first visit whenever they are in the way. Returns the function that ends this. */
export async function closeHints(page: Page): Promise<() => Promise<void>> {
  // A call's banner has such a button too, but isn't a dialog and goes by itself.
  const hint = page.getByRole('dialog').getByRole('button', { name: 'Dismiss', exact: true });
  const beside = { x: 5, y: 5 };
  await page.addLocatorHandler(hint, async () => {
    // A hint also goes with its screen, and a tap would then wait for it.
    while (await hint.isVisible()) {
      await hint.tap({ position: beside, timeout: 1000 }).catch(() => undefined);
      // While it fades, another tap could close the list under it.
      await hint.waitFor({ state: 'hidden', timeout: 1000 }).catch(() => undefined);
    }
  });
  return () => page.removeLocatorHandler(hint);
}
