/*
 * Runs the whole search tab in a browser, with a test database and a client whose two search calls
 * are replaced. Each test begins with `showSearch`, works the page by roles and labels as a user
 * would, and then checks two things: what is on the screen, and which team and words the server
 * was asked for. Answers come from mocks that a test can override, once or for good, before it
 * searches.
 */
import { ConnectionError } from '@platform/http/connection_error';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { Screens } from '@/constants';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { queryTeamSearchHistoryByTeamId } from '@/database/queries/team';
import { apiTeam } from '@/database/testing/test_records';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import { postList, testTabs } from '@/screens/home/testing/test_tabs';
import { Search } from './Search';

const { getServer, show } = openTestPostScreens({ [Screens.BOTTOM_SHEET]: BottomSheet });

const field = page.getByRole('searchbox');
const found = (text: string) => page.getByRole('article').filter({ hasText: text });
/**
 * Reads the recent searches from the database rather than from the screen, so a test can also
 * check a team that is not shown.
 */
const historyOf = async (teamId: string) =>
  (await queryTeamSearchHistoryByTeamId(getServer().database, teamId).fetch()).map(({ term }) => term);

/**
 * `fill` replaces any earlier words and leaves the focus in the field, which is where the Enter
 * key then goes.
 */
async function searchFor(text: string) {
  await field.fill(text);
  await userEvent.keyboard('{Enter}');
}

/** The user is in the teams Harbour and Hills. Each search finds one message, "found" and the terms, but no file. */
async function showSearch() {
  const { client, operator } = getServer();
  const teams = [apiTeam('t1', { display_name: 'Harbour' }), apiTeam('t2', { display_name: 'Hills' })];
  await operator.handleTeam({ teams, prepareRecordsOnly: false });
  await operator.handleMyTeam({ myTeams: teams.map(({ id }) => ({ id, roles: '' })), prepareRecordsOnly: false });
  const posts = vi.spyOn(client, 'searchPostsWithParams');
  // The message repeats the terms, so a test can tell which search a result on the screen belongs
  // to.
  posts.mockImplementation(async (_, { terms }) => postList(`found ${terms}`));
  const files = vi.spyOn(client, 'searchFiles').mockResolvedValue({ order: [], file_infos: {} } as never);
  const { element, navigate } = testTabs(<Search />);
  await show(element);
  await expect.element(field).toBeVisible();
  // Reads the calls anew each time, so it can be handed to `expect.poll`. Only searches for
  // messages are listed; those for files are seen through `files`.
  const asked = () => posts.mock.calls.map(([teamId, { terms }]) => `${teamId}: ${terms}`);
  return { posts, files, asked, navigate };
}

// Covers the way from a typed search to the history and back: "boat" is searched twice but kept
// once, and "sail" is gone after its removal.
test('Enter searches once, and the search can be made again or removed from the recent ones', async () => {
  const { asked } = await showSearch();
  await searchFor('boat');
  await expect.element(found('found boat')).toBeVisible();
  await searchFor('sail');
  await expect.element(found('found sail')).toBeVisible();
  expect(asked()).toEqual(['t1: boat', 't1: sail']);

  // After a press with the pointer `leave` takes the focus from the field, which ends the search
  // without bringing up the keyboard.
  await button('Clear').click();
  await expect.element(field).not.toHaveFocus();
  await button('Remove: sail').click();
  await button('boat').click();
  await expect.element(found('found boat')).toBeVisible();
  expect(await historyOf('t1')).toEqual(['boat']);

  // The same button by key: `leave` then does not blur the field, and the focus must be there
  // rather than on the page.
  button('Clear').element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(found('found boat')).not.toBeInTheDocument();
  await expect.element(field).toHaveFocus();
});

test('the large title is away while the field is in use or results show, and comes back after', async () => {
  await showSearch();
  // The field counts as being in the bar when its lower edge is less than 56 pixels from the top
  // of the window.
  const isFieldInBar = () => field.element().getBoundingClientRect().bottom < 56;
  await field.click();
  await expect.poll(isFieldInBar).toBe(true);
  await button('Cancel').click();
  // Waits until the content is back at its start, so that the next check of the bar begins from
  // the large title.
  await expect.poll(() => page.getByTestId('search_messages.initial').element().scrollTop).toBe(0);
  await searchFor('boat');
  await expect.element(found('found boat')).toBeVisible();
  await expect.poll(isFieldInBar).toBe(true);
  await button('Clear').click();
  await expect.poll(isFieldInBar).toBe(false);
});

test('a slow answer never stands under later words, and a failed search shows neither results nor "no matches"', async () => {
  const { posts } = await showSearch();
  let answerLate = () => {};
  // Holds back only the answer to the first search. The promise runs its function at once, so
  // `answerLate` is already the real one when "slow" is searched, and "quick" gets the usual
  // answer.
  posts.mockReturnValueOnce(
    new Promise((resolve) => {
      answerLate = () => resolve(postList());
    }),
  );
  await searchFor('slow');
  await searchFor('quick');
  await expect.element(found('found quick')).toBeVisible();
  // The late answer is empty, so it would wipe out "found quick" if it were taken for the newest.
  answerLate();
  // That nothing changes cannot be polled for: the check would pass at once. The fixed wait gives
  // the late answer time to do harm.
  await new Promise((resolve) => setTimeout(resolve, 100));
  await expect.element(found('found quick')).toBeVisible();

  // The error is given once, so "Retry" gets the usual answer for the same words.
  posts.mockRejectedValueOnce(new ConnectionError('connection', 'The connection was lost'));
  await searchFor('lost');
  await expect.element(page.getByText('The server is not reachable')).toBeVisible();
  // Matches the text of a found message as well as the line with the number of results.
  await expect.element(page.getByText(/found|search result/)).not.toBeInTheDocument();
  await button('Retry').click();
  await expect.element(found('found lost')).toBeVisible();
});

test('older hits load at the end of the list, and only then their number is the total', async () => {
  const { posts } = await showSearch();
  const hits = Array.from({ length: 70 }, (_, index) => `hit ${index}`);
  const list = postList(...hits);
  // Pages hold 60 hits: page 0 gives 0 to 59, and page 1 the last ten, 60 to 69. A call without a
  // page counts as page 0. The texts of the posts serve as their ids in `order`.
  posts.mockImplementation(async (_, { page: number = 0 }) => ({
    ...list,
    order: hits.slice(number * 60, (number + 1) * 60),
  }));
  await searchFor('hit');
  await expect.element(found('hit 0')).toBeVisible();
  await expect.element(page.getByText('60+ search results')).toBeVisible();
  // The first page is full, hence "60+", and nothing more may be fetched before the user scrolls.
  expect(posts).toHaveBeenCalledOnce();
  const results = page.getByTestId('search_results.post_list.flat_list').element();
  // Scrolls again on each poll, because the end moves down as the list grows.
  const atTheEnd = () => {
    results.scrollTop = results.scrollHeight;
    return found('hit 69').query();
  };
  await expect.poll(atTheEnd, { timeout: 20_000 }).not.toBeNull();
  results.scrollTop = 0;
  await expect.element(page.getByText('70 search results')).toBeVisible();
});

test('a filter asks only for files again, and shapes the next search', async () => {
  const { files, asked } = await showSearch();
  await searchFor('plan');
  await page.getByRole('tab', { name: 'Files' }).click();
  await button('Filter by file type').click();
  await page.getByRole('radio', { name: 'Presentations' }).click();
  // The second argument of `searchFiles` is the text searched for. The filter is added to it as
  // one "ext:" term for each file type.
  await expect.poll(() => files.mock.lastCall?.[1]).toBe('plan ext:ppt ext:pptx ext:odp');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(button('Filter by file type: Presentations')).toBeVisible();
  await searchFor('map');
  // "plan" stands here once and without a filter, which shows that choosing one did not search the
  // messages again. The next search carries the filter for messages too.
  await expect.poll(asked).toEqual(['t1: plan', 't1: map ext:ppt ext:pptx ext:odp']);
});

test('what was found stays, in its place, while another team becomes current and a filter is chosen', async () => {
  const { posts, files, asked } = await showSearch();
  // Forty messages make the list tall enough to be scrolled by 300.
  posts.mockResolvedValue(postList(...Array.from({ length: 40 }, (_, index) => `hit ${index}`)));
  await searchFor('hit');
  const results = page.getByTestId('search_results.post_list.flat_list');
  await expect.element(results).toBeVisible();
  // Sets the position and reads it back. The browser limits it to what the content allows, so the
  // poll passes only once the list is tall enough.
  const scroll = () => Object.assign(results.element(), { scrollTop: 300 }).scrollTop;
  await expect.poll(scroll).toBe(300);
  await setCurrentTeamId(getServer().operator, 't2');
  await page.getByRole('tab', { name: 'Files' }).click();
  // The change of the current team and of the tab must not have caused a request of its own.
  expect(files.mock.calls.map(([teamId]) => teamId)).toEqual(['t1']);
  await button('Filter by file type').click();
  await page.getByRole('radio', { name: 'Images' }).click();
  await expect.poll(() => files.mock.calls.map(([teamId]) => teamId)).toEqual(['t1', 't1']);
  await expect.element(page.getByTestId('team_picker.button')).toHaveTextContent('Harbour');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await page.getByRole('tab', { name: 'Messages' }).click();
  await expect.element(results).toBeVisible();
  expect(results.element().scrollTop).toBe(300);
  await searchFor('map');
  // The chosen filter follows "map", whatever types it stands for, so only the beginning is
  // compared.
  await expect.poll(asked).toEqual(['t1: hit', expect.stringMatching(/^t1: map /)]);
});

// While the user is away t2 becomes the current team. Typed words still go to t1, where the last
// results were found, but the hashtag is searched in t2.
test('each press on a hashtag searches, in the team that is current by then', async () => {
  const { asked, navigate } = await showSearch();
  await searchFor('boat');
  await navigate('other');
  await setCurrentTeamId(getServer().operator, 't2');
  await navigate('own');
  await searchFor('foo');
  await navigate('other');
  await navigate('own', { searchTerm: '#release' });
  await expect.element(found('found #release')).toBeVisible();
  await expect.element(field).toHaveValue('#release');
  expect(asked()).toEqual(['t1: boat', 't1: foo', 't2: #release']);
});

test('another team is searched without the filters of the first; all teams keep no history', async () => {
  await getServer().setConfig({ FeatureFlagExperimentalCrossTeamSearch: 'true' });
  const { asked } = await showSearch();
  await searchFor('boat from:ann');
  // The words change with the first choice: "from:ann" is removed on the way to Hills, and "boat"
  // alone goes on to all teams.
  for (const name of ['Hills', 'All teams']) {
    await new Promise((resolve) => setTimeout(resolve, 800)); // or it is a double tap
    await page.getByTestId('team_picker.button').click();
    await page.getByRole('radio', { name }).click();
  }
  await expect.poll(asked).toEqual(['t1: boat from:ann', 't2: boat', ': boat']);
  expect([await historyOf('t2'), await historyOf('')]).toEqual([['boat'], []]);
  await button('Clear').click();
  // With all teams still chosen, the modifiers for one user or channel are not offered.
  await expect.element(page.getByText('exclude search terms')).toBeVisible();
  await expect.element(page.getByText('From:')).not.toBeInTheDocument();
});

test('a modifier goes into the field once, and a phrase is typed between its quotes', async () => {
  await showSearch();
  await field.fill('sail');
  // Both presses of the double click reach the button, but only one may insert the quotes.
  await page.getByText('messages with phrases').dblClick();
  // `sail ""` has 7 characters, and the modifier moves the caret back by one, to 6, between the
  // quotes.
  await expect.poll(() => (field.element() as HTMLInputElement).selectionStart).toBe(6);
  await userEvent.keyboard('red boat');
  await expect.element(field).toHaveValue('sail "red boat"');
});
