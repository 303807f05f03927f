import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openTestPostScreens } from '@/components/testing/test_post_screens';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { newChannel, save } from '@/database/testing/test_database';
import { Channel } from './Channel';

const { getServer, show } = openTestPostScreens({});

test('who goes from a channel to a group message beside the list is told how those notify', async () => {
  const { database, operator, setConfig } = getServer();
  await setConfig({ Version: '10.5.0' });
  const open = newChannel(database, 'open', { displayName: 'Boats', teamId: 't1', type: 'O' });
  await save(database, open, newChannel(database, 'group', { displayName: 'ann, cleo', type: 'G' }));
  await setCurrentChannelId(operator, 'open');
  await show(<Channel componentId="Home" isTabletView />);
  await expect.element(page.getByText('Boats').first()).toBeVisible();
  await setCurrentChannelId(operator, 'group');
  await expect.element(page.getByText('Updates to Group Messages')).toBeVisible();
});
