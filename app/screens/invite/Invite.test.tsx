import { ConnectionError } from '@platform/http/connection_error';
import { Share } from '@platform/media/share';
import { Navigation } from '@platform/navigation/navigation';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { reachServer } from '@/actions/remote/gate';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { Screens } from '@/constants';
import { apiTeam, apiUser } from '@/database/testing/test_records';
import { showModal } from '@/navigation/navigation';
import type { ApiUser } from '@/types/user';
import { Invite } from './Invite';

vi.mock('@/actions/remote/gate', { spy: true });

const { getServer, show } = openTestPostScreens({ [Screens.INVITE]: Invite });

const search = page.getByRole('textbox');
const list = page.getByTestId('invite.search_list');

async function open(invite_id = '') {
  const teams = [apiTeam('t1', { display_name: 'Harbour', invite_id })];
  await getServer().operator.handleTeam({ teams, prepareRecordsOnly: false });
  await show();
  await showModal(Screens.INVITE, 'Invite');
  await expect.element(search).toBeVisible();
}

test('a late answer to an earlier search does not replace the newest', async () => {
  let answer = (_users: ApiUser[]) => {};
  const late = new Promise<ApiUser[]>((resolve) => {
    answer = resolve;
  });
  const searchUsers = vi.spyOn(getServer().client, 'searchUsers');
  searchUsers.mockImplementation(async (term) => (term === 'a' ? late : [apiUser('ann')]));
  await open();
  await search.fill('a');
  await expect.poll(() => searchUsers.mock.calls.length).toBe(1);
  await search.fill('Ann');
  await expect.element(list).toHaveTextContent('ann');
  answer([apiUser('al')]);
  await expect.poll(() => getServer().database.get('User').query().fetchIds()).toContain('al');
  await button('ann').click();
  await expect.element(button('Remove: ann')).toBeVisible();
  await expect.element(list).not.toBeInTheDocument();
});

test.each([
  [390, 844],
  [844, 200], // with a keyboard below
])('in a window of %i × %i one sees whom one has chosen while typing on, and can send', async (width, height) => {
  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(width, height);
  vi.spyOn(getServer().client, 'searchUsers').mockResolvedValue([apiUser('ann')]);
  await open();
  await search.fill('ann');
  await button('ann').click();
  await userEvent.type(search, 'w');
  await expect.element(list).toBeVisible();
  const isUncovered = (name: string) => {
    const element = button(name).element();
    const { left, top, width, height } = element.getBoundingClientRect();
    return element.contains(document.elementFromPoint(left + width / 2, top + height / 2));
  };
  await expect.poll(() => ['Remove: ann', 'Send', 'Close'].filter(isUncovered)).toHaveLength(3);
});

test.each([190, 160])(
  'with %i points above the keyboard, people are found however many one has chosen',
  async (height) => {
    const visible = window.visualViewport;
    const cover = (covered: number) => {
      Object.defineProperty(visible, 'height', { configurable: true, value: window.innerHeight - covered });
      visible?.dispatchEvent(new Event('resize'));
    };
    onTestFinished(async () => {
      cover(0);
      Reflect.deleteProperty(visible ?? {}, 'height');
      await page.viewport(390, 844);
    });
    await page.viewport(844, 390);
    const searchUsers = vi.spyOn(getServer().client, 'searchUsers').mockResolvedValue([]);
    await open();
    cover(390 - height);
    await search.fill(Array.from({ length: 12 }, (_, at) => `sailor-${at}@sea.org`).join());
    await list.getByRole('button').click();
    searchUsers.mockResolvedValue([apiUser('ann')]);
    await search.fill('ann');
    const bottom = () => button('ann').element().getBoundingClientRect().bottom;
    await expect.poll(bottom).toBeLessThanOrEqual(height);
  },
);

test('after “Send” by Enter, the next key goes to what has come', async () => {
  const { client } = getServer();
  vi.spyOn(client, 'ping').mockResolvedValue({ ok: true, code: 200, headers: {} });
  vi.spyOn(client, 'searchUsers').mockResolvedValue([]);
  vi.spyOn(client, 'sendEmailInvitesToTeamGracefully').mockResolvedValue([]);
  await open();
  await search.fill('nemo@sea.org');
  await expect.element(button('Send')).toBeEnabled();
  (button('Send').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Done')).toBeVisible();
  expect(document.activeElement).toBe(page.getByTestId('invite.screen').element());
  await userEvent.keyboard('{Tab}');
  await expect.element(button('Done')).toHaveFocus();
});

test('a search that fails says so, and doesn’t claim that there is no such person', async () => {
  vi.spyOn(getServer().client, 'searchUsers').mockRejectedValue(new Error('Too many requests'));
  await open();
  await search.fill('ann');
  await expect.element(list).toHaveTextContent(/^Too many requests$/);
});

test('emails that may have been sent are not sent again', async () => {
  const { client } = getServer();
  vi.spyOn(client, 'searchUsers').mockResolvedValue([]);
  vi.spyOn(client, 'ping').mockResolvedValue({ ok: true, code: 200, headers: {} });
  vi.spyOn(client, 'sendEmailInvitesToTeamGracefully').mockRejectedValue(new ConnectionError('connection', 'lost'));
  await open();
  await search.fill('nemo@sea.org ');
  await button('invite nemo@sea.org').click();
  await button('Send').click();
  await expect.element(page.getByText('We don’t know whether the email was sent')).toBeVisible();
  await expect
    .element(page.getByTestId('invite.summary'))
    .toHaveTextContent(/Cannot connect to the server.*nemo@sea.org/);
  await expect.element(button('Done')).toBeVisible();
  await expect.element(button('Try again')).not.toBeInTheDocument();
});

test('after a failure the picks are still there and can be sent again, as is an address that was only typed', async () => {
  const { client } = getServer();
  vi.spyOn(client, 'searchUsers').mockResolvedValue([]);
  vi.spyOn(client, 'ping').mockResolvedValue({ ok: true, code: 200, headers: {} });
  const mail = vi.spyOn(client, 'sendEmailInvitesToTeamGracefully').mockRejectedValue(new Error('offline'));
  await open();
  await expect.element(button('Send')).toBeDisabled();
  await search.fill('a b@c.org');
  await expect.element(list).toHaveTextContent('No one found matching a b@c.org');
  await search.fill('Nemo@sea.org ');
  await button('invite Nemo@sea.org').click();
  await search.fill('typed@sea.org');
  await button('Send').click();
  await button('Go back').click();
  await button('Send').click();
  await expect.element(page.getByText('Invitations could not be sent successfully')).toBeVisible();

  mail.mockResolvedValue([{ email: 'nemo@sea.org' }, { email: 'typed@sea.org' }]);
  await button('Try again').click();
  await expect.element(page.getByText('Your invitations have been sent')).toBeVisible();
  expect(mail.mock.calls).toEqual(Array(3).fill(['t1', ['Nemo@sea.org', 'typed@sea.org']]));
  await button('Done').click();
  await expect.element(page.getByTestId('invite.screen')).not.toBeInTheDocument();
});

test('nothing that stands in the field is left out: a list of addresses counts, and other text holds back “Send”', async () => {
  const { client } = getServer();
  vi.spyOn(client, 'searchUsers').mockResolvedValue([]);
  vi.spyOn(client, 'ping').mockResolvedValue({ ok: true, code: 200, headers: {} });
  const mail = vi.spyOn(client, 'sendEmailInvitesToTeamGracefully').mockResolvedValue([]);
  await open();
  await search.fill('one@sea.org; two@sea.org');
  await button('invite one@sea.org; two@sea.org').click();
  await expect.element(button('Remove: two@sea.org')).toBeVisible();
  await search.fill('Zoe Alm');
  await expect.element(button('Send')).toBeDisabled();
  await search.fill('three@sea.org, four@sea.org');
  await button('Send').click();
  await expect.element(page.getByText('Your invitations have been sent')).toBeVisible();
  const addresses = ['one', 'two', 'three', 'four'].map((name) => `${name}@sea.org`);
  expect(mail).toHaveBeenCalledExactlyOnceWith('t1', addresses);
});

test('who leaves before the answer is told that nobody was invited, and gets the picks back', async () => {
  vi.mocked(reachServer).mockResolvedValue(true);
  const { client } = getServer();
  vi.spyOn(client, 'searchUsers').mockResolvedValue([apiUser('ann')]);
  let refuse = (_error: Error) => {};
  vi.spyOn(client, 'getTeamMembersByIds').mockReturnValue(new Promise((_, reject) => (refuse = reject)));
  await open();
  await search.fill('ann');
  await button('ann').click();
  await search.fill('nemo@sea.org');
  await button('Send').click();
  await button('Close').click();
  await expect.element(page.getByTestId('invite.screen')).not.toBeInTheDocument();
  refuse(new Error('Too late'));
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('Invitations could not be sent successfully');
  await button('Try Again').click();
  await expect.element(button('Remove: ann')).toBeVisible();
  await expect.element(search).toHaveValue('nemo@sea.org');
});

test('who goes back throws away what they have entered', async () => {
  await open();
  await search.fill('nemo@sea.org');
  Navigation.goBack();
  await expect.element(search).not.toBeInTheDocument();
  await showModal(Screens.INVITE, 'Invite');
  await expect.element(search).toHaveValue('');
});

test('who was invited before the emails failed is not invited again, and doesn’t come back among the picks', async () => {
  vi.mocked(reachServer).mockResolvedValue(true);
  const { client } = getServer();
  vi.spyOn(client, 'searchUsers').mockResolvedValue([apiUser('ann')]);
  vi.spyOn(client, 'ping').mockResolvedValue({ ok: true, code: 200, headers: {} });
  vi.spyOn(client, 'getTeamMembersByIds').mockResolvedValue([]);
  const add = vi.spyOn(client, 'addUsersToTeamGracefully').mockResolvedValue([]);
  let refuse = (_error: Error) => {};
  const mail = vi
    .spyOn(client, 'sendEmailInvitesToTeamGracefully')
    .mockRejectedValueOnce(new Error('Too many requests'))
    .mockReturnValueOnce(new Promise((_, reject) => (refuse = reject)));
  await open();
  await search.fill('ann');
  await button('ann').click();
  await search.fill('nemo@sea.org');
  await button('Send').click();
  await button('Try again').click();
  await expect.poll(() => mail.mock.calls.length).toBe(2);
  expect(add).toHaveBeenCalledOnce();

  await button('Close').click();
  refuse(new Error('Too many requests'));
  await button('Try Again').click();
  await expect.element(button('Remove: nemo@sea.org')).toBeVisible();
  await expect.element(button('Remove: ann')).not.toBeInTheDocument();
});

test('the link is offered only once the invite id is known', async () => {
  const share = vi.spyOn(Share, 'open').mockResolvedValue('shared');
  await open();
  await expect.element(button('Share link')).not.toBeInTheDocument();
  const teams = [apiTeam('t1', { display_name: 'Harbour', invite_id: 'abc', update_at: 2 })];
  await getServer().operator.handleTeam({ teams, prepareRecordsOnly: false });
  await button('Share link').click();
  await expect
    .poll(() => share.mock.calls)
    .toMatchObject([[{ title: 'Join the Harbour team', url: `${SERVER}/signup_user_complete/?id=abc` }]]);
});
