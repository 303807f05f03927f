/*
 * Runs ServerUserList in a browser against a test server, with mocks in place of the functions
 * that fetch pages and search. The tests steer it through these answers and by rerendering
 * listWith with other props, then read the result from the rows, the recorded calls and the
 * database.
 */
import type { ReactElement } from 'react';
import { View } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import * as globals from '@/actions/local/global';
import { openTestServer } from '@/components/testing/test_server';
import { getUserById } from '@/database/queries/user';
import { apiUser } from '@/database/testing/test_records';
import * as navigation from '@/navigation/navigation';
import type { ApiUser } from '@/types/user';
import { ServerUserList } from './ServerUserList';

// With spy, the real functions stay and their calls are recorded; beforeEach replaces just the two
// that would open a sheet or store the tutorial.
vi.mock('@/navigation/navigation', { spy: true });
vi.mock('@/actions/local/global', { spy: true });

const people = (from: number, count: number) =>
  Array.from({ length: count }, (_, index) => apiUser(`user${from + index}`));

let server: Awaited<ReturnType<typeof openTestServer>>;
const fetchFunction = vi.fn<(page: number) => Promise<ApiUser[]>>();
const searchFunction = vi.fn<(term: string) => Promise<ApiUser[]>>();
const handleSelectProfile = vi.fn();

beforeEach(async () => {
  server = await openTestServer();
  vi.mocked(navigation.openAsBottomSheet).mockResolvedValue();
  vi.mocked(globals.storeProfileLongPressTutorial).mockResolvedValue([]);
  // Page 0 has three users and later pages are empty, so paging ends early unless a test sets
  // other answers.
  fetchFunction.mockImplementation(async (page) => (page ? [] : [apiUser('al'), apiUser('albert'), apiUser('bob')]));
  searchFunction.mockResolvedValue([]);
});
afterEach(async () => {
  await server.close();
  vi.clearAllMocks();
});

interface Props {
  term?: string;
  selected?: string[];
  maxSelected?: number;
  tutorialWatched?: boolean;
}

/**
 * The filter sets aside the user whose name is the whole term: push returns the new length, at
 * least 1, so they get false, and others get true.
 */
const listWith = ({ term = '', selected = [], maxSelected, tutorialWatched = true }: Props = {}): ReactElement =>
  server.frame(
    <View style={{ height: 600 }}>
      <ServerUserList
        createFilter={(exact, text) => (user) => user.username !== text || !exact.push(user)}
        currentUserId="me"
        fetchFunction={fetchFunction}
        handleSelectProfile={handleSelectProfile}
        maxSelected={maxSelected}
        searchFunction={searchFunction}
        selectedIds={Object.fromEntries(selected.map((id) => [id, true]))}
        term={term}
        testID="people"
        tutorialWatched={tutorialWatched}
      />
    </View>,
  );

/**
 * A row's test id ends in the user's id, so the part after the last dot names the user, in the
 * order of the page.
 */
const rowsOf = (container: Element) =>
  [...container.querySelectorAll('[role="checkbox"]')].map((row) => row.getAttribute('data-testid')?.split('.').at(-1));

test('pages come as the user scrolls, until one is empty', async () => {
  // Page 2 is short, but not the end: the empty page 3 stops the fetching, hence four calls.
  const sizes = [100, 100, 37, 0];
  fetchFunction.mockImplementation(async (page) => people(page * 100, sizes[page] ?? 0));
  const screen = await render(listWith());
  const list = screen.getByTestId('people.section_list');
  await expect
    .poll(
      () => {
        // Scrolls again on each poll, because every new page moves the end further down.
        list.element().scrollTop = 100_000;
        return fetchFunction.mock.calls.flat();
      },
      { timeout: 30_000 },
    )
    .toEqual([0, 1, 2, 3]);
  list.element().scrollTop = 0;
  list.element().scrollTop = 100_000;
  await expect.element(screen.getByText('user236')).toBeVisible();
  // That no fifth call comes cannot be polled for, so the test gives it time to happen.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(fetchFunction).toHaveBeenCalledTimes(4);
});

test('a search runs after a pause in typing, and an old answer never replaces a newer one', async () => {
  // Keeps the resolve function of each search, so the test decides when and in which order the
  // answers arrive.
  const answers: Record<string, (users: ApiUser[]) => void> = {};
  searchFunction.mockImplementation((term) => new Promise((resolve) => (answers[term] = resolve)));
  const screen = await render(listWith());
  const rows = () => rowsOf(screen.container);
  await expect.poll(rows).toEqual(['al', 'albert', 'bob']);

  // "b" is replaced before the pause is over, so it must never reach searchFunction.
  await screen.rerender(listWith({ term: 'b' }));
  await screen.rerender(listWith({ term: 'albert' }));
  // The search for this term has no answer yet; the row comes from the users already loaded.
  await expect.poll(rows).toEqual(['albert']);
  await expect.poll(() => searchFunction.mock.calls).toEqual([['albert']]);
  await screen.rerender(listWith({ term: 'bobby' }));
  await expect.poll(() => searchFunction.mock.calls.length).toBe(2);
  // The exact match comes second in the answer and first in the list.
  answers.bobby?.([apiUser('bobby2'), apiUser('bobby')]);
  await expect.poll(rows).toEqual(['bobby', 'bobby2']);
  // The late answer to the older search is empty; if it were taken, both rows would vanish.
  answers.albert?.([]);
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(rows()).toEqual(['bobby', 'bobby2']);

  await screen.rerender(listWith({ term: 'zoe' }));
  await expect.poll(() => searchFunction.mock.calls.length).toBe(3);
  answers.zoe?.([]);
  await expect.element(screen.getByText('No matches found for “zoe”')).toBeVisible();
  await screen.rerender(listWith());
  await expect.poll(rows).toEqual(['al', 'albert', 'bob']);
});

test('only where no more may be picked the others turn pale; they keep their height and still tell of a press', async () => {
  // Two are picked, though "someone" has no row. Without maxSelected this dims nothing; with 2 the
  // limit is reached.
  const selected = ['al', 'someone'];
  const screen = await render(listWith({ selected }));
  const bob = screen.getByRole('checkbox', { name: 'bob' });
  await expect.element(bob).toHaveStyle({ opacity: '1' });
  const { clientHeight } = bob.element();
  await screen.rerender(listWith({ selected, maxSelected: 2 }));
  await expect.element(bob).toHaveStyle({ opacity: '0.32' });
  expect(bob.element().clientHeight).toBe(clientHeight);
  // Needs exact, since "al" is also a part of "albert".
  await expect.element(screen.getByRole('checkbox', { name: 'al', exact: true })).toBeChecked();
  await userEvent.click(bob);
  expect(handleSelectProfile).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: 'bob' }));
});

test('a long press stores the user and opens the profile, which the first row teaches once', async () => {
  const screen = await render(listWith({ tutorialWatched: false }));
  await userEvent.click(screen.getByRole('button', { name: 'Dismiss' }));
  expect(globals.storeProfileLongPressTutorial).toHaveBeenCalled();
  // The delay holds the pointer down for a second, which makes it a long press; the last check
  // makes sure that it does not also count as a selection.
  await userEvent.click(screen.getByRole('checkbox', { name: 'bob' }), { delay: 1000 });
  await expect
    .poll(() => vi.mocked(navigation.openAsBottomSheet).mock.calls)
    .toMatchObject([[{ screen: 'UserProfile', title: 'Profile', props: { userId: 'bob', location: 'UserProfile' } }]]);
  expect(await getUserById(server.database, 'bob')).toBeDefined();
  expect(handleSelectProfile).not.toHaveBeenCalled();
});

test('an open list shows a user’s new picture and name, and who has become a guest', async () => {
  const screen = await render(listWith());
  const pictures = () => [...screen.container.querySelectorAll('img')].map(({ src }) => src.split('users/')[1]);
  await expect.poll(pictures).toEqual(['al/image', 'albert/image', 'bob/image']);
  const [last_picture_update, update_at] = [Date.now(), Date.now()];
  const al = apiUser('al', { last_picture_update, update_at, roles: 'system_guest', username: 'alan' });
  // Changes the database alone. fetchFunction still answers with the old user, so the new data has
  // to reach the open rows from the database.
  await server.operator.handleUsers({ users: [al], prepareRecordsOnly: false });
  await expect.poll(pictures).toEqual([`al/image?_=${last_picture_update}`, 'albert/image', 'bob/image']);
  await expect.element(screen.getByText('Guest', { exact: true })).toBeVisible();
  await expect.element(screen.getByText('alan', { exact: true })).toBeVisible();
});
