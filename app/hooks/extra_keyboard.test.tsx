import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { ExtraKeyboardProvider, useExtraKeyboardContext, useHideExtraKeyboardIfNeeded } from './extra_keyboard';

test('the panel gives way to a press on a post, and to the field that takes the focus', async () => {
  const handler = vi.fn();
  const { result, act } = await renderHook(
    () => ({ ...useExtraKeyboardContext(), press: useHideExtraKeyboardIfNeeded(handler) }),
    { wrapper: ExtraKeyboardProvider },
  );
  await act(() => result.current.showExtraKeyboard('panel'));
  await act(() => result.current.press('first'));
  await act(() => result.current.press('too soon'));
  expect(result.current).toMatchObject({ isExtraKeyboardVisible: false, component: null });
  expect(handler.mock.calls).toEqual([['first']]);

  await act(() => result.current.showExtraKeyboard('panel'));
  result.current.registerTextInputFocus();
  expect(result.current.isExtraKeyboardVisible).toBe(true);
  await expect.poll(() => result.current).toMatchObject({ isExtraKeyboardVisible: false, component: 'panel' });
});
