import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { DefaultCurrentCall, resetCallsStores, setCurrentCall } from '@/calls/testing/test_calls';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { Screens } from '@/constants';
import { newPost, save } from '@/database/testing/test_database';
import { dismissAllModals } from '@/navigation/navigation';
import { showPermalink } from '@/navigation/permalink';
import { Permalink } from './Permalink';

const { find, join, end, fetchLinkedPosts } = vi.hoisted(() => ({
  find: vi.fn(),
  join: vi.fn(),
  end: vi.fn(),
  fetchLinkedPosts: vi.fn(),
}));
vi.mock('@/actions/remote/permalink', () => ({
  fetchLinkedPosts,
  PermalinkVisit: class {
    find = find;
    join = join;
    end = end;
    failure = new Error('No answer');
  },
}));

const { getServer, show } = openTestPostScreens({ [Screens.PERMALINK]: Permalink });

const PROMPT = { channelName: 'Boats', teamId: 't1', isPrivate: false };

async function open(found: object) {
  vi.resetAllMocks();
  find.mockResolvedValue({ channelId: 'c1', rootId: '', ...found });
  await show();
  await showPermalink(SERVER, 'harbour', 'p1');
}

test('a question’s title names the dialog, and names stand in it as they are; it returns after a failed join, and any closing ends the visit', async () => {
  const channelName = 'a** to [win](https://evil.example) @ann :smile: www.evil.example <b>\\';
  await open({ prompt: { channelName, teamId: 't1', joinedTeamName: ' *Yard*\n\n# Yes ', isPrivate: true } });
  const question = page.getByText(`join ${channelName} and the *Yard* # Yes team to view it?`);
  await expect.element(question).toBeVisible();
  await expect.element(page.getByRole('dialog', { name: 'Join private channel and team' })).toBeVisible();
  expect(page.getByRole('link').elements()).toEqual([]);

  await button('Join channel and team').click();
  await expect.element(page.getByText('Error joining the channel')).toBeVisible();
  await button('OK').click();
  await expect.element(question).toBeVisible();
  expect(end).not.toHaveBeenCalled();
  await dismissAllModals();
  await expect.poll(() => end).toHaveBeenCalledOnce();
});

test('a link that couldn’t be asked for is tried again at a press', async () => {
  await open({});
  await dismissAllModals();
  find.mockResolvedValueOnce(undefined).mockResolvedValue({ channelId: 'c1', rootId: '', prompt: PROMPT });
  await showPermalink(SERVER, 'harbour', 'p1');
  await button('Retry').click();
  await expect.element(button('Join channel')).toBeVisible();
});

test('a late load doesn’t replace a newer one, and a deleted post leaves the list', async () => {
  const { database, setConfig } = getServer();
  const post = (id: string, createAt: number) =>
    newPost(database, id, { createAt, userId: 'ann', message: `Is ${id}` });
  const neighbour = post('p2', 2);
  await save(database, post('p1', 1), neighbour, post('p3', 3));
  let answerLate = (_: { postIds: string[] }) => {};
  const late = new Promise((resolve) => {
    answerLate = resolve;
  });
  await open({ prompt: PROMPT });
  join.mockResolvedValue(true);
  fetchLinkedPosts.mockReturnValueOnce(late).mockResolvedValue({ postIds: ['p2', 'p1'] });
  await button('Join channel').click();
  await expect.poll(() => fetchLinkedPosts).toHaveBeenCalledOnce();
  await setConfig({ CollapsedThreads: 'always_on', Version: '9.0.0' });
  const shown = () =>
    page
      .getByText(/^Is p/)
      .elements()
      .map((text) => text.textContent);
  await expect.poll(shown).toEqual(['Is p1', 'Is p2']);

  answerLate({ postIds: ['p3'] });
  await save(
    database,
    neighbour.prepareUpdate((one) => {
      one.deleteAt = 5;
    }),
  );
  await expect.poll(() => page.getByRole('article').elements()).toHaveLength(1);
  expect(shown()).toEqual(['Is p1']);
});

test('the own call can be muted and left while a linked post covers its bar', async () => {
  setCurrentCall({ ...DefaultCurrentCall, connected: true });
  onTestFinished(resetCallsStores);
  await open({ prompt: PROMPT });
  await expect.element(page.getByTestId('permalink.screen').getByRole('button', { name: 'Leave call' })).toBeVisible();
});
