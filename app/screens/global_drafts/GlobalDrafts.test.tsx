/*
 * Tests the drafts screen together with the sheet of options that a long press opens. Each test
 * stores a draft through the app's own action, shows the list and then works on it as a user
 * would. The role and the two channels that the tests rely on are saved anew before each one.
 * Client calls are mocked to fail, so a test can see what was asked for without a server's answer.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { removeCurrentUserFromChannel } from '@/actions/local/channel';
import { updateDraftMessage } from '@/actions/local/draft';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { Screens } from '@/constants';
import { newChannel, newRecord, save } from '@/database/testing/test_database';
import { DraftOptions } from '@/screens/draft_options/DraftOptions';
import { GlobalDrafts } from './GlobalDrafts';

// The tutorial counts as watched. Otherwise the first row would be inert inside its tooltip, and
// no test could press it. The module's other exports stay real.
vi.mock('@/database/queries/app/global', async (original) => {
  const { of } = await import('rxjs');
  return { ...(await original<object>()), observeTutorialWatched: () => of(true) };
});

const { getServer, show } = openTestPostScreens({ [Screens.DRAFT_OPTIONS]: DraftOptions });

const showDrafts = () => show(<GlobalDrafts componentId="GlobalDrafts" />);
/**
 * The button is held down for a second, long enough to count as a long press.
 */
const hold = (text: string) => userEvent.click(page.getByText(text), { delay: 1000 });

beforeEach(async () => {
  const { database } = getServer();
  const me = await database.get('User').find('me');
  await save(
    database,
    me.prepareUpdate((user) => Object.assign(user, { roles: 'system_user' })),
    newRecord(database, 'Role', { id: 'r1', name: 'system_user', permissions: ['create_post'] }),
    newChannel(database, 'dm', { type: 'D', name: 'ann__me', displayName: 'Ann' }),
    newChannel(database, 'square', { type: 'O', teamId: 't1', name: 'town-square', displayName: 'Town Square' }),
  );
});

test('a draft is sent from the list, after a question that names the receiver', async () => {
  // With sending refused, the test can show that the draft leaves the list all the same and that
  // the user is told of the failure.
  const createPost = vi.spyOn(getServer().client, 'createPost').mockRejectedValue(new Error('offline'));
  await updateDraftMessage({ serverUrl: SERVER, channelId: 'dm', rootId: '' }, 'Half a thought');
  await showDrafts();
  await expect.element(page.getByRole('article')).toHaveTextContent(/^To:Ann/);
  await hold('Half a thought');
  await button('Send draft').click();
  await expect.element(page.getByText('Are you sure you want to send this message to Ann now?')).toBeVisible();
  await button('Send').click();
  await expect.element(page.getByText('No drafts at the moment')).toBeVisible();
  await expect.poll(() => createPost.mock.lastCall?.[0]).toMatchObject({ channel_id: 'dm', message: 'Half a thought' });
  await expect.element(page.getByText('Message not sent')).toBeVisible();
  await button('Okay').click();
});

test('a draft can’t be sent where nobody may write', async () => {
  await getServer().setConfig({ ExperimentalTownSquareIsReadOnly: 'true' });
  await updateDraftMessage({ serverUrl: SERVER, channelId: 'square', rootId: '' }, 'Too late');
  await showDrafts();
  await hold('Too late');
  // Waits until the sheet is open. Without this, the next check would pass simply because nothing
  // is there yet.
  await expect.element(button('Edit draft')).toBeVisible();
  await expect.element(button('Send draft')).not.toBeInTheDocument();
  // Checks that the sheet still has room for its last entries when one of the others is missing.
  await expect.element(button('Copy Text')).toBeInViewport({ ratio: 0.99 });
  // The row's swipe action bears the same label, so `last` picks the one in the sheet.
  await expect.element(button('Delete draft').last()).toBeInViewport({ ratio: 0.99 });
});

test('a draft whose channel one has left can be read and copied, and a tap says that the channel is gone', async () => {
  // No channel with the id `left` is ever saved, so the list has no name to show for it.
  await updateDraftMessage({ serverUrl: SERVER, channelId: 'left', rootId: '' }, 'Long letter');
  await showDrafts();
  await expect.element(page.getByRole('article')).toHaveTextContent(/^In:.*Unknown channel/);
  await page.getByText('Long letter').click();
  await expect.element(page.getByText('Message not viewable')).toBeVisible();
  await button('OK').click();
  await hold('Long letter');
  await expect.element(button('Copy Text')).toBeVisible();
  await expect.element(button('Send draft')).not.toBeInTheDocument();
});

test('a draft keeps the name of a channel that one was removed from, also when it is stored after that', async () => {
  const { database } = getServer();
  // Makes the user a member first, so that there is something to be removed from. The draft is
  // stored only after the removal, so its name can't come from the time of membership.
  await save(database, newRecord(database, 'MyChannel', { id: 'square', lastViewedAt: 1 }));
  await removeCurrentUserFromChannel(SERVER, 'square');
  await updateDraftMessage({ serverUrl: SERVER, channelId: 'square', rootId: '' }, 'Still typing');
  await showDrafts();
  await expect.element(page.getByRole('article')).toHaveTextContent(/^In:.*Town Square/);
});

test('the thread of a draft is fetched when it is opened', async () => {
  const getPostThread = vi.spyOn(getServer().client, 'getPostThread').mockRejectedValue(new Error('offline'));
  // No post with the id `root` is saved, so opening the thread has to ask the server for it.
  await updateDraftMessage({ serverUrl: SERVER, channelId: 'square', rootId: 'root' }, 'An answer');
  await showDrafts();
  await page.getByText('Thread in:').click();
  await expect.poll(() => getPostThread.mock.lastCall?.[0]).toBe('root');
});
