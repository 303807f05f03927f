import { alertQueue } from '@platform/react_native/alert';
import { Image } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestStore, serverUrl } from '@/actions/testing/test_store';
import type { DraftModel } from '@/database/models/draft';
import { getIntlShape } from '@/i18n/messages';
import { deleteDraftConfirmation, handleDraftUpdate } from './draft_editing';

const place = { serverUrl, channelId: 'c1', rootId: '' };

let store: Awaited<ReturnType<typeof openTestStore>>;
beforeEach(async () => {
  store = await openTestStore();
});
afterEach(alertQueue.reset);

const drafts = () => store.database.get<DraftModel>('Draft').query().fetch();

test('what was typed is kept, with the sizes of its pictures if it has any', async () => {
  vi.spyOn(Image, 'getSize').mockImplementation(async (_url: string) => ({ width: 3, height: 2 }));
  await handleDraftUpdate({ ...place, value: 'plain' });
  expect(await drafts()).toMatchObject([{ message: 'plain', metadata: {} }]);
  const value = '![a](https://a.example/x.png)';
  await handleDraftUpdate({ ...place, value });
  await expect
    .poll(drafts)
    .toMatchObject([{ message: value, metadata: { images: { 'https://a.example/x.png': { width: 3 } } } }]);
});

test('a draft goes once that is confirmed; otherwise its row closes', async () => {
  await handleDraftUpdate({ ...place, value: 'text' });
  const swipeable = { current: { close: vi.fn() } };
  const press = (index: number) => {
    deleteDraftConfirmation({ ...place, intl: getIntlShape('en'), swipeable });
    const alert = alertQueue.first();
    const button = alert?.buttons[index];
    if (alert && button) alertQueue.answer(alert, button);
  };
  press(0);
  expect(swipeable.current.close).toHaveBeenCalledOnce();
  expect(await drafts()).toHaveLength(1);
  press(1);
  await expect.poll(drafts).toEqual([]);
});
