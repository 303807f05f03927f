import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { Screens } from '@/constants';
import { apiTeam, apiUser } from '@/database/testing/test_records';
import { ConvertGMToChannel } from './ConvertGMToChannel';

const { getServer, show } = openTestPostScreens({});

test.each(['getGroupMessageMembersCommonTeams', 'getProfilesInChannel'] as const)(
  'the conversion isn’t offered after %s has failed, until a retry has brought the members',
  async (request) => {
    const { client } = getServer();
    vi.spyOn(client, 'getGroupMessageMembersCommonTeams').mockResolvedValue([apiTeam('t1')]);
    vi.spyOn(client, 'getProfilesInChannel').mockResolvedValue(['ann', 'me', 'bob'].map((id) => apiUser(id)));
    vi.spyOn(client, 'getChannelMembersByIds').mockResolvedValue([]);
    vi.mocked(client[request]).mockRejectedValueOnce(new Error('offline'));
    await show(<ConvertGMToChannel channelId="c1" componentId={Screens.CONVERT_GM_TO_CHANNEL} />);

    await button('Retry').click();
    await expect.element(page.getByText('the Group Message with ann and bob to a Channel')).toBeVisible();
  },
);
