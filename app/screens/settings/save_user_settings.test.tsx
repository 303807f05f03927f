/*
 * Checks that two saves in quick succession both reach the server.
 */
import { expect, test } from 'vitest';
import { SERVER } from '@/components/testing/test_server';
import { setLogSink } from '@/utils/log';
import { saveUserSettings } from './save_user_settings';
import { openSettingsServer } from './testing/test_settings';
import { TITLES } from './titles';

setLogSink(() => {});

const save = (notify_props: Record<string, string>) => saveUserSettings(SERVER, TITLES.push, { notify_props });

test('a screen that is left before the last one is saved doesn’t undo that one', async () => {
  const { patchMe } = await openSettingsServer({
    user: { notify_props: { email: 'true', push: 'all', desktop: 'all' } },
  });
  // Neither call is awaited, so the second is made before the first can finish.
  save({ push: 'none' });
  save({ email: 'false' });
  // The last request carries the whole record, including `desktop`, which neither save mentions.
  const whole = { notify_props: { email: 'false', push: 'none', desktop: 'all' } };
  await expect.poll(() => patchMe.mock.lastCall?.[0]).toEqual(whole);
});
