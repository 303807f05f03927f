import { resetManagedConfig } from '@platform/device/managed_config';
import { Clipboard } from '@platform/media/clipboard';
import { expect, test, vi } from 'vitest';
import { SNACK_BAR_TYPE } from '@/constants/snack_bar';
import { copyText } from './copy_text';
import { showSnackBar } from './snack_bar';

vi.mock('./snack_bar', () => ({ showSnackBar: vi.fn() }));

test.each([
  ['a message is', SNACK_BAR_TYPE.MESSAGE_COPIED, [], SNACK_BAR_TYPE.COPY_FAILED],
  ['a link is', SNACK_BAR_TYPE.LINK_COPIED, [], SNACK_BAR_TYPE.LINK_COPY_FAILED],
  ['what the app tells of itself isn’t', SNACK_BAR_TYPE.INFO_COPIED, [['text']], SNACK_BAR_TYPE.INFO_COPIED],
])('where the company forbids copying, %s refused', async (_, barType, copied, said) => {
  vi.stubGlobal('localStorage', { getItem: () => '{"copyAndPasteProtection":"true"}' });
  resetManagedConfig();
  const copy = vi.spyOn(Clipboard, 'setString').mockResolvedValue();
  await copyText('text', { barType });
  expect(copy.mock.calls).toEqual(copied);
  expect(vi.mocked(showSnackBar).mock.lastCall?.[0].barType).toBe(said);
  copy.mockRestore();
});
