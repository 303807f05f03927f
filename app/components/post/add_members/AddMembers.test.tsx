/*
 * Checks the offer to add mentioned people to a channel: its wording, what stays after a failure
 * and which notes are left in the database. The first table draws posts without saving them, as it
 * just compares text. The other tests save the post first, because pressing the link changes or
 * removes it, and they stub addToChannel to decide who can be added.
 */
import { ConnectionError } from '@platform/http/connection_error';
import { DOUBLE_TAP_MS } from '@platform/react_native/taps';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { testPostRow } from '@/components/testing/test_post_row';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import type { PostModel } from '@/database/models/post';
import { newPost, save } from '@/database/testing/test_database';
import { apiMember } from '@/database/testing/test_records';
import { AddMembers } from './AddMembers';
import { readAddMemberProps } from './add_member_props';

const { getServer, show } = openTestPostScreens({});
const link = page.getByRole('link', { name: 'add them to the channel' });
const HISTORY = '? They will have access to all message history.';

/**
 * The lists are spread last, so a case can replace the post_id as well.
 */
const offer = (lists: object, rootId = '') =>
  newPost(getServer().database, 'p1', {
    message: 'offer',
    rootId,
    props: { add_channel_member: { post_id: 'p1', ...lists } },
  });

// The first three cases cover one name, several names with their separators, and the group text,
// which has no link. The others expect nothing at all: the channel type is unknown, the post_id is
// empty, or a list has the wrong form. One wrong entry is enough to reject the offer.
test.each([
  [
    { usernames: ['a'] },
    'P',
    `@a was mentioned but is not in the channel. Would you like to add them to this private channel${HISTORY}`,
  ],
  [
    { not_in_channel_usernames: ['a', 'b', 'c'] },
    'O',
    `@a, @b and @c were mentioned but they are not in the channel. Would you like to add them to the channel${HISTORY}`,
  ],
  [
    { not_in_groups_usernames: ['a', 'b'] },
    'O',
    expect.stringMatching(/^@a and @b did not get notified .* this channel\.$/),
  ],
  [{ usernames: ['a'] }, undefined, ''],
  [{ usernames: ['a'], post_id: '' }, 'O', ''],
  [{ not_in_channel_usernames: ['a', 1] }, 'O', ''],
  [{ usernames: 'a' }, 'O', ''],
  [{ usernames: ['a'], user_ids: [{}] }, 'O', ''],
])('the text of %j in a channel of type %s', async (lists, channelType, text) => {
  const row = testPostRow(offer(lists), { channelType });
  const { container } = await render(getServer().frame(<AddMembers location="Channel" row={row} />));
  expect(container.textContent).toEqual(text);
});

// The location is a thread in both cases, but the notes depend on the post’s own rootId: without
// it, success leaves no post behind.
test.each([
  ['root', ['a added to the channel by me.', 'b added to the channel by me.']],
  ['', []],
])('in thread "%s" the offer stays until the people were added', async (rootId, notes) => {
  const { client, database } = getServer();
  const addToChannel = vi
    .spyOn(client, 'addToChannel')
    .mockRejectedValue(new ConnectionError('connection', 'The connection was lost'));
  // Sorted, so that the order in which the database returns posts doesn’t matter.
  const messages = async () =>
    (await database.get<PostModel>('Post').query().fetch()).map(({ message }) => message).sort();
  const post = offer({ usernames: ['a', 'b'], user_ids: ['u1', 'u2'] }, rootId);
  await save(database, post);
  await show(<AddMembers location="Thread" row={testPostRow(post)} />);

  await link.click();
  await expect.element(page.getByText(/we could not add those users/)).toBeVisible();
  await button('OK').click();
  // Nobody was added, so the offer is still there and no note has joined it.
  expect(await messages()).toEqual(['offer']);

  addToChannel.mockImplementation(async (user_id) => apiMember('c1', { user_id }));
  await new Promise((resolve) => setTimeout(resolve, DOUBLE_TAP_MS)); // or it is a double tap
  await link.click();
  await expect.poll(messages).toEqual(notes);
  // People are added one after the other in the order of the ids, and the rootId is passed on even
  // when empty.
  expect(addToChannel).toHaveBeenLastCalledWith('u2', 'c1', rootId);
});

test('whoever can’t be added is named, and the offer stays for them alone', async () => {
  const { client, database } = getServer();
  const post = offer({ usernames: ['a', 'b'], user_ids: ['u1', 'u2'] }, 'root');
  await save(database, post);
  await show(<AddMembers location="Thread" row={testPostRow(post)} />);
  vi.spyOn(client, 'addToChannel').mockImplementation(async (user_id) => {
    // The first person has been added by then, so this is a partial success.
    if (user_id === 'u2') throw new ConnectionError('connection', 'The connection was lost');
    return apiMember('c1', { user_id });
  });
  await link.click();
  const alert = page.getByRole('alertdialog');
  await expect.element(alert).toHaveTextContent(/^@b(?!.*@a)/);
  // Ids and names have to shrink together, since they belong to each other by position.
  expect(readAddMemberProps(post.props)).toMatchObject({ userIds: ['u2'], usernames: ['b'] });
  const notes = await database.get<PostModel>('Post').query().fetch();
  expect(notes.map(({ message }) => message).sort()).toEqual(['a added to the channel by me.', 'offer']);
});
