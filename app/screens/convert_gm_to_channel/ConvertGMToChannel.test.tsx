/*
 * Tests the conversion of a group message against a test server whose client methods are replaced
 * by spies. The first test covers loading: either request may fail, and a retry must bring the
 * members. The second starts directly at the form and checks that an error about a name belongs to
 * the team in which it arose.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { ClientError } from '@/client/rest/client_error';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { Screens, ServerErrors } from '@/constants';
import { apiTeam, apiUser } from '@/database/testing/test_records';
import { TeamSelectorList } from '@/screens/team_selector_list/TeamSelectorList';
import { ConvertGMToChannel } from './ConvertGMToChannel';
import { ConvertGMToChannelForm } from './ConvertGMToChannelForm';

const { getServer, show } = openTestPostScreens({ [Screens.TEAM_SELECTOR_LIST]: TeamSelectorList });

test.each(['getGroupMessageMembersCommonTeams', 'getProfilesInChannel'] as const)(
  'the conversion isn’t offered after %s has failed, until a retry has brought the members',
  async (request) => {
    const { client } = getServer();
    vi.spyOn(client, 'getGroupMessageMembersCommonTeams').mockResolvedValue([apiTeam('t1')]);
    // "me" is among the members returned but must be missing from the sentence expected below,
    // which names just ann and bob.
    vi.spyOn(client, 'getProfilesInChannel').mockResolvedValue(['ann', 'me', 'bob'].map((id) => apiUser(id)));
    vi.spyOn(client, 'getChannelMembersByIds').mockResolvedValue([]);
    // Needs the spies above to exist. The rejection is used up by the first call; the retry then
    // falls back to the resolved value, so the same request succeeds the second time.
    vi.mocked(client[request]).mockRejectedValueOnce(new Error('offline'));
    await show(<ConvertGMToChannel channelId="c1" componentId={Screens.CONVERT_GM_TO_CHANNEL} />);

    await button('Retry').click();
    await expect.element(page.getByText('the Group Message with ann and bob to a Channel')).toBeVisible();
  },
);

test('a name that is taken in one team is no longer marked once another team is picked', async () => {
  const taken = new ClientError('', {
    message: 'Taken',
    server_error_id: ServerErrors.DUPLICATE_CHANNEL_NAME,
    url: '',
  });
  // Rejects every attempt, so the second conversion fails as well. That doesn't matter here, since
  // the test ends by checking which teams were asked for.
  const converting = vi.spyOn(getServer().client, 'convertGroupMessageToPrivateChannel').mockRejectedValue(taken);
  const teams = [apiTeam('t1', { display_name: 'Harbour' }), apiTeam('t2', { display_name: 'Lighthouse' })];
  await show(<ConvertGMToChannelForm componentId="form" channelId="c1" commonTeams={teams} memberNames={['ann']} />);
  await page.getByRole('textbox', { name: 'Name' }).fill('Lamps');
  await button('Convert to Private Channel').click();
  await expect.element(page.getByText('Taken')).toBeVisible();

  // Pressing the selected team opens the list of teams, where the other one is picked.
  await page.getByText('Harbour').click();
  await page.getByText('Lighthouse').click();
  await expect.element(page.getByText('Taken')).not.toBeInTheDocument();
  await button('Convert to Private Channel').click();
  // Polls because the second request may start a little after the click. The team is the second
  // argument: t1 from the first attempt, t2 from the one after the change.
  await expect.poll(() => converting.mock.calls.map(([, teamId]) => teamId)).toEqual(['t1', 't2']);
});
