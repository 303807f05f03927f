/*
 * Renders the panel in a real browser, because the checks rest on measured sizes, computed colours
 * and running transitions. The tests change the panel by rerendering panelWith with other props,
 * as a screen would. The panel itself changes neither the selection nor the toast's visibility, so
 * the mocks show what it asks for.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { apiUser } from '@/database/testing/test_records';
import { SelectedUsers } from './SelectedUsers';

let server: Awaited<ReturnType<typeof openTestServer>>;
const [onPress, onRemove, setShowToast] = [vi.fn(), vi.fn(), vi.fn()];

beforeEach(async () => {
  server = await openTestServer();
});
afterEach(async () => {
  // Comes first, so that closing the server cannot wait for a timer that is still faked.
  vi.useRealTimers();
  await server.close();
  vi.clearAllMocks();
});

const panelWith = (count: number, { showToast = false }: { showToast?: boolean } = {}) => {
  const users = Array.from({ length: count }, (_, index) => apiUser(`person ${index}`, { status: 'online' }));
  return server.frame(
    <SelectedUsers
      buttonIcon="forum-outline"
      buttonText="Start"
      maxUsers={7}
      onPress={onPress}
      onRemove={onRemove}
      selectedIds={Object.fromEntries(users.map((user) => [user.id, user]))}
      setShowToast={setShowToast}
      showToast={showToast}
      teammateNameDisplay="username"
      testID="picked"
      toastMessage="Enough"
    />,
  );
};

test('the panel is as high as its chips, up to two rows and a bit, and closed without any', async () => {
  const screen = await render(panelWith(0));
  const height = () => screen.container.firstElementChild?.clientHeight;
  const button = screen.getByRole('button', { name: 'Start' });
  expect(button.query()).toBeNull();
  // One row: 40 for the chips, 20 + 12 + 20 for the margins and 48 for the button make 140. Four
  // chips need two rows, 80 instead of 40. Nine are capped at 90.56, and 190.56 rounds to 191.
  for (const [count, expected] of [
    [1, 140],
    [4, 180],
    [9, 191],
    [0, 0],
  ] as const) {
    await screen.rerender(panelWith(count));
    await expect.poll(height).toBe(expected);
  }
  await expect.poll(() => button.query()).toBeNull();
});

test('a chip tells of its removal and fades; with too many the button is pale, but works', async () => {
  const screen = await render(panelWith(8));
  const button = screen.getByRole('button', { name: 'Start' });
  const paleness = () => getComputedStyle(button.element()).backgroundColor;
  const pale = paleness();
  // Eight of at most seven: the button must look different, yet report the press, and without the
  // press event as an argument.
  await userEvent.click(button);
  expect(onPress).toHaveBeenCalledExactlyOnceWith();
  await userEvent.click(screen.getByRole('button', { name: 'Remove: person 2' }));
  expect(onRemove).toHaveBeenCalledExactlyOnceWith('person 2');

  await screen.rerender(panelWith(7));
  expect(paleness()).not.toBe(pale);
  // The dot stands for the blank, which nonBreakingString may have replaced. The eighth chip,
  // person 7, is still in the page right after its removal and leaves when its fade ends.
  const texts = () => screen.container.textContent?.match(/person.7/g)?.length ?? 0;
  expect(texts()).toBe(1);
  await expect.poll(texts).toBe(0);
});

test('the toast goes after four seconds, counted anew each time', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const screen = await render(panelWith(1, { showToast: true }));
  expect(screen.getByRole('alert').element().textContent).toBe('Enough');
  vi.advanceTimersByTime(3000);
  await screen.rerender(panelWith(1));
  expect(screen.getByRole('alert').query()).toBeNull();
  // A timer left over from the first toast would fire 1000 ms from here, well within the 3999.
  await screen.rerender(panelWith(1, { showToast: true }));
  vi.advanceTimersByTime(3999);
  expect(setShowToast).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(setShowToast).toHaveBeenCalledExactlyOnceWith(false);
});

test.each([
  [390, 844, 350],
  [1024, 768, 444],
])('in a window of %d × %d the toast is %d wide', async (width, height, expected) => {
  await page.viewport(width, height);
  const screen = await render(panelWith(1, { showToast: true }));
  const toast = screen.getByRole('alert').element().firstElementChild;
  await expect.poll(() => toast?.getBoundingClientRect().width).toBe(expected);
  // The viewport outlives the test, so the next one would inherit it.
  await page.viewport(390, 844);
});
