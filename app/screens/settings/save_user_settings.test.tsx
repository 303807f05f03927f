import { alertQueue } from '@platform/react_native/alert';
import { expect, test } from 'vitest';
import { SERVER } from '@/components/testing/test_server';
import { getIntlShape } from '@/i18n/messages';
import { setLogSink } from '@/utils/log';
import { saveUserSettings } from './save_user_settings';
import { answerAlert, openSettingsServer } from './testing/test_settings';
import { TITLES } from './titles';

setLogSink(() => {});

const save = (notify_props: Record<string, string>) =>
  saveUserSettings(SERVER, getIntlShape('en'), { title: TITLES.push, settings: { notify_props } });

const answer = (text: string) => answerAlert('Push Notifications', text);

test('a screen that is left before the last one is saved doesn’t undo that one', async () => {
  const { patchMe } = await openSettingsServer({
    user: { notify_props: { email: 'true', push: 'all', desktop: 'all' } },
  });
  await Promise.all([save({ push: 'none' }), save({ email: 'false' })]);
  expect(patchMe.mock.lastCall?.[0]).toEqual({ notify_props: { email: 'false', push: 'none', desktop: 'all' } });
});

test('after a failure the same fields can be sent again, among the others as they are by then', async () => {
  const { patchMe, storeUser } = await openSettingsServer({ user: { notify_props: { push: 'all', desktop: 'all' } } });
  patchMe.mockRejectedValueOnce(new Error('offline'));
  const saved = save({ push: 'none' });
  await expect.poll(() => alertQueue.first()?.message).toContain('Unable to complete the request');
  await storeUser({ notify_props: { push: 'all', desktop: 'none' } });
  await answer('Try Again');
  expect(await saved).toBe(true);
  expect(patchMe.mock.lastCall?.[0]).toEqual({ notify_props: { push: 'none', desktop: 'none' } });

  patchMe.mockRejectedValueOnce(new Error('offline'));
  const given = save({ push: 'all' });
  await answer('Cancel');
  expect(await given).toBe(false);
  expect(patchMe).toHaveBeenCalledTimes(3);
});
