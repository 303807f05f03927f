/*
 * Checks the channel column in a window only 336 high, where the column scrolls as a whole, and
 * after a change to a tall one, where the list scrolls by itself. The tests use real scrolling and
 * layout in a browser, so the size of the window is part of their setup.
 */
import { View } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { storeCategories, storeChannels, storeTeams } from '@/screens/testing/test_sidebar';
import { CategoriesList } from './CategoriesList';

vi.mock('@/utils/log'); // no server answers here

let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  server = await openTestServer();
  await storeTeams(server, ['t1']);
});
// The size of the page outlasts a test, so it is put back for the next one.
afterEach(async () => {
  await page.viewport(390, 844);
  await server.close();
});

/**
 * Gives the column a parent as high as the window. Without a bounded height it would grow with its
 * rows and have nothing to scroll.
 */
const open = async () => {
  await render(
    server.frame(
      <View style={{ height: '100vh' }}>
        <CategoriesList iconPad isCRTEnabled moreThanOneTeam={false} hasChannels />
      </View>,
    ),
  );
  const column = page.getByRole('navigation');
  await expect.element(column).toBeVisible();
  return column.element();
};

test('in a low window all scrolls away but the channels, which keep their place when the window is turned', async () => {
  await page.viewport(800, 336);
  // The ids run from `c100` to `c399`, so `c250` has 150 rows above it and is far outside the
  // window at first.
  const ids = Array.from({ length: 300 }, (_, at) => `c${100 + at}`);
  await storeCategories(server, [{ id: 'Docks', channel_ids: ids }]);
  await storeChannels(server, ...ids.map((id): [string] => [id]));
  const column = await open();
  const row = page.getByRole('button', { name: 'c250' });
  const search = page.getByText('Find channels...');
  await expect.element(page.getByRole('button', { name: 'c100' })).toBeVisible();
  // `query()` gives null for a row that isn't rendered yet instead of throwing, so the poll can
  // scroll and look again.
  const scroll = () => {
    column.scrollTo(0, 152 * 40);
    return row.query();
  };
  await expect.poll(scroll).toBeInTheDocument(); // on a busy machine the list hears of it only later
  await expect.element(row).toBeInViewport();
  await expect.element(search).not.toBeInViewport();
  // The scrolling now passes from the column to the list, and back again at 336. `c250` has to
  // stay in view through both changes.
  await page.viewport(390, 844);
  await expect.element(search).toBeInViewport();
  await expect.element(row).toBeInViewport();
  await page.viewport(800, 336);
  await expect.element(search).not.toBeInViewport();
  await expect.element(row).toBeInViewport();
});

test('what couldn’t be loaded can be tried again in a low window too', async () => {
  await page.viewport(800, 336);
  // No categories are stored, but `hasChannels` is set, so this isn't the branch of
  // `CategoriesList` that shows `LoadChannelsError` itself.
  await storeChannels(server, ['c1']);
  const column = await open();
  const retry = page.getByRole('button', { name: 'Retry' });
  await expect.element(retry).toBeVisible();
  column.scrollBy(0, 1000);
  // Practically the whole button must be reachable by scrolling, not just its edge.
  await expect.element(retry).toBeInViewport({ ratio: 0.99 });
});
