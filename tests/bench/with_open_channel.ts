import { PlainClient } from '@server/testing/plain_client';
import type { Locator, Page } from 'playwright';
import { withServer } from './with_server';

export interface OpenChannel {
  page: Page;
  /** The composer's text field, which has the focus. */
  field: Locator;
  /** Writes a message as somebody else. */
  post(message: string): Promise<unknown>;
}

/** Does work in the app, in a channel with `postCount` posts that are all loaded. */
export const withOpenChannel = <T>(postCount: number, work: (channel: OpenChannel) => Promise<T>): Promise<T> =>
  withServer({ big: false }, async (page, url, app) => {
    const ann = await PlainClient.signIn(url, 'ann');
    const { id } = await ann.channel('boats');
    const post = (message: string) => ann.post(id, message);
    for (let number = 0; number < postCount; number++) await post(`Entry ${number} of the **log**, wind from the west`);

    await app.signIn(url, 'bob');
    await page.getByText('Boats', { exact: true }).tap();
    await readBackTo(page, 'Entry 0 of the');
    const field = page.getByRole('textbox', { name: 'Write to Boats' });
    await field.focus();
    return work({ page, field, post });
  });

/** Scrolls back until the text is loaded, and returns to the newest post. */
async function readBackTo(page: Page, text: string) {
  const scroller = await page.getByTestId('channel.post_list.flat_list').locator('> div').first().elementHandle();
  await page.waitForFunction(
    ({ scroller, text }) => {
      scroller?.scrollTo(0, scroller.scrollHeight);
      return scroller?.textContent?.includes(text);
    },
    { scroller, text },
    { polling: 100, timeout: 300_000 },
  );
  await scroller?.evaluate((list) => list.scrollTo(0, 0));
  await page.waitForTimeout(1000);
}
