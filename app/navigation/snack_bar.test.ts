import { expect, test, vi } from 'vitest';
import { fieldsOf } from '@/utils/values';
import { showOverlay } from './navigation';
import { showFavoriteChannelSnackbar, showMuteChannelSnackbar, showThreadFollowingSnackbar } from './snack_bar';

vi.mock('./navigation', () => ({ showOverlay: vi.fn() }));

test.each([showFavoriteChannelSnackbar, showMuteChannelSnackbar, showThreadFollowingSnackbar])(
  'an undo that fails says so, and only such a one (%#)',
  async (showBar) => {
    const { mock } = vi.mocked(showOverlay).mockClear();
    await showBar(
      vi
        .fn()
        .mockResolvedValueOnce({})
        .mockResolvedValue({ error: new Error('offline') }),
      { favorited: true, following: true, muted: true },
    );
    const { onAction } = fieldsOf(mock.lastCall?.[1]?.passProps);
    if (typeof onAction !== 'function') throw new Error('The bar has no undo');
    await onAction();
    await onAction();
    expect(mock.calls.slice(1).map(([, options]) => options?.passProps)).toEqual([{ barType: 'UNDO_FAILED' }]);
  },
);
