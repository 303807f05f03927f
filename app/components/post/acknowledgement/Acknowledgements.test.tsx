/*
 * Checks the acknowledge button in a browser: its text, which request a double press sends, and
 * the sheet that a long press opens. Each case builds a post whose metadata holds the list, draws
 * the button alone and counts the calls to two stubbed routes.
 */
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { testPostRow } from '@/components/testing/test_post_row';
import { openTestPostScreens } from '@/components/testing/test_post_screens';
import { newPost, settle } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { Acknowledgements } from './Acknowledgements';

/**
 * Draws the content of the sheet at once, without the sheet’s own behaviour.
 */
const BottomSheet = ({ renderContent }: { renderContent: () => ReactNode }) => renderContent();
const { getServer, show } = openTestPostScreens({ BottomSheet });
/**
 * The pattern fits both names of the button: “Acknowledge” and, once it shows a number,
 * “Acknowledgements: 2”.
 */
const acknowledge = page.getByRole('button', { name: /^Acknowledge/ });
const by = (user_id: string, minutesAgo: number) => ({ user_id, acknowledged_at: Date.now() - minutesAgo * 60_000 });

/**
 * The round trip through JSON gives the metadata the form it has when it comes from a server; an
 * undefined list loses its key altogether.
 */
function showPost(userId: string, acknowledgements: unknown) {
  const post = newPost(getServer().database, 'p1', {
    userId,
    metadata: JSON.parse(JSON.stringify({ acknowledgements })),
  });
  return show(<Acknowledgements hasReactions={false} location="Channel" row={testPostRow(post)} />);
}

// The lists are functions so that their times are counted from the moment a test runs. The last
// column holds the expected calls to acknowledge and to take back; a double press never gives more
// than one.
test.each([
  ['nobody has', 'ann', () => undefined, 'Acknowledge', [1, 0]],
  ['the list is damaged', 'ann', () => [null, { user_id: 'me', acknowledged_at: 'now' }], 'Acknowledge', [1, 0]],
  ['somebody else has', 'ann', () => [by('bob', 9)], '1', [1, 0]],
  ['the user has, 4 minutes ago', 'ann', () => [by('bob', 9), by('me', 4)], '2', [0, 1]],
  ['the user has, 6 minutes ago', 'ann', () => [by('me', 6)], '1', [0, 0]],
  ['the user is the author', 'me', () => [], '0', [0, 0]],
])('a double press when %s', async (_, author, getList, text, counts) => {
  const { client } = getServer();
  const routes = (['acknowledgePost', 'unacknowledgePost'] as const).map((route) =>
    vi.spyOn(client, route).mockResolvedValue({} as never),
  );
  await showPost(author, getList());
  await expect.element(acknowledge.getByText(text, { exact: true })).toBeVisible();
  await acknowledge.dblClick();
  await settle();
  await expect.poll(() => routes.map(({ mock }) => mock.calls.length)).toEqual(counts);
});

test('a long press lists who has and when, in their order, as their profiles come', async () => {
  vi.spyOn(getServer().client, 'getProfilesByIds').mockResolvedValue([apiUser('zoe')]);
  // No profile comes for “unknown”, so that user gets no row, while the other two keep their
  // order.
  await showPost('me', [by('zoe', 9), by('unknown', 5), by('ann', 2)]);
  await acknowledge.click({ delay: 1000 });
  const people = () =>
    page
      .getByRole('dialog')
      .getByRole('button')
      .elements()
      .map((row) => row.textContent);
  await expect
    .poll(people)
    .toEqual([expect.stringMatching(/zoe9 minutes ago$/), expect.stringMatching(/ann2 minutes ago$/)]);
});
