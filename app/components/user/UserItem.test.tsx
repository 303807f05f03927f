/*
 * Checks the text and the role of a user's row, and the count, sheet and list of a stack of
 * avatars. Each test gets its own server. The functions that open sheets are replaced by mocks, so
 * a test reads the arguments of their calls, and renders a sheet's content itself where it needs
 * it.
 */
import type { ReactElement } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { queryAllUsers } from '@/database/queries/user';
import { apiUser } from '@/database/testing/test_records';
import * as navigation from '@/navigation/navigation';
import { UserAvatarsStack } from './UserAvatarsStack';
import { UserItem } from './UserItem';

// With `spy` the module keeps its real code; just the two functions given a result in `beforeEach`
// do nothing.
vi.mock('@/navigation/navigation', { spy: true });

let server: Awaited<ReturnType<typeof openTestServer>>;
beforeEach(async () => {
  server = await openTestServer();
  vi.mocked(navigation.openAsBottomSheet).mockResolvedValue();
  vi.mocked(navigation.bottomSheet).mockResolvedValue();
});
afterEach(async () => {
  await server.close();
  vi.clearAllMocks();
});

const ann = { first_name: 'Ann', last_name: 'Archer' };
/**
 * Both the bot and the guest carry it, but a bot's row leaves it out.
 */
const customStatus = JSON.stringify({ emoji: 'smile', duration: '' });

// The username follows with an "@" only where it differs from the name shown, so "bob" stands
// alone.
test.each([
  ['another', apiUser('ann', ann), 'Ann Archer @ann'],
  ['the user', apiUser('me', ann), 'Ann Archer (you) @me'],
  ['one without a full name', apiUser('bob'), 'bob'],
  ['a deactivated bot', apiUser('bot', { delete_at: 1, is_bot: true, props: { customStatus } }), 'bot DeactivatedBot'],
  [
    'a guest with a custom status',
    apiUser('guest', { roles: 'system_guest', props: { customStatus } }),
    'guestGuest😄',
  ],
  ['nobody', undefined, 'Someone'],
])('the row of %s', async (_, user, text) => {
  await server.setConfig({ TeammateNameDisplay: 'full_name', EnableCustomUserStatuses: 'true' });
  const { container } = await render(server.frame(<UserItem showBadges user={user} />));
  // The row joins its words with non-breaking spaces, which are turned into plain ones to compare.
  await expect.poll(() => container.textContent?.replaceAll('\u00a0', ' ')).toMatch(text);
});

test('a pale row can still be pressed; one without handlers is no button', async () => {
  const onUserPress = vi.fn();
  const user = apiUser('ann');
  const screen = await render(server.frame(<UserItem disabled onUserPress={onUserPress} user={user} />));
  const row = screen.getByRole('button', { name: 'ann' });
  await expect.element(row).toHaveStyle({ opacity: '0.32' });
  await userEvent.click(row);
  expect(onUserPress).toHaveBeenCalledExactlyOnceWith(user);
  await screen.rerender(server.frame(<UserItem user={user} />));
  // Without handlers the row is a plain view, so the button has to vanish.
  await expect.poll(() => row.query()).toBeNull();
});

// The columns are the number of users, `breakAt` (3 if undefined), the bubble's text and the snap
// points. Two more rows of 40 raise 214 to 294; after five users the height stays and "80%" is
// added.
test.each([
  [3, undefined, '', [1, 214]],
  [5, 3, '+2', [1, 294]],
  [6, 0, '+6', [1, 294, '80%']],
  [150, undefined, '+99', [1, 294, '80%']],
])('of %d users a stack counts those it doesn’t show, and lists all', async (count, breakAt, text, snapPoints) => {
  const users = Array.from({ length: count }, (_, index) => apiUser(`user${index}`));
  await server.operator.handleUsers({ users, prepareRecordsOnly: false });
  const stored = await queryAllUsers(server.database).fetch();
  const stack = <UserAvatarsStack breakAt={breakAt} channelId="c1" location="Channel" users={stored} />;
  const screen = await render(server.frame(stack));
  const button = screen.getByRole('button', { name: `Thread Participants: ${count}` });
  await expect.element(button).toHaveTextContent(text);
  // A double click must open one sheet only: the expected list holds a single call.
  await userEvent.dblClick(button);
  expect(vi.mocked(navigation.bottomSheet).mock.calls).toMatchObject([[{ snapPoints }]]);

  // The defaults only satisfy the type checker, as the expectation above has already made sure of
  // the call.
  const [[{ renderContent } = { renderContent: () => null }] = []] = vi.mocked(navigation.bottomSheet).mock.calls;
  const list = await render(server.frame(renderContent() as ReactElement));
  // Without `exact`, "user1" would also match "user10" in the longest list.
  await userEvent.click(list.getByRole('button', { name: 'user1', exact: true }));
  // Shows that channel and location travel from the stack to the profile.
  await expect
    .poll(() => vi.mocked(navigation.openAsBottomSheet).mock.calls)
    .toMatchObject([[{ screen: 'UserProfile', props: { channelId: 'c1', location: 'Channel', userId: 'user1' } }]]);
});
