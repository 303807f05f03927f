/*
 * Renders the send button once and leads it through settling, losing the focus, getting it back
 * and sending. The steps share that one button and the faked timers, so their order matters.
 */
import { IntlProvider } from 'react-intl';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { PostButton } from './HeaderButtons';
import { resetShareExtensionState, setShareExtensionState } from './state';

// With `canSend` fixed to true, only the settling time and the progress can disable the button.
vi.mock('./sending', () => ({ canSend: () => true, send: vi.fn() }));

afterEach(() => {
  resetShareExtensionState();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('"Send" takes a press only a second after the page has come to the front, and keeps the focus while it sends', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  const { getByRole } = await render(
    <IntlProvider locale="en">
      <PostButton />
    </IntlProvider>,
  );
  const button = getByRole('button', { name: 'Send' });
  const expectAliveAfterASecond = async () => {
    // At 999 ms the button must still be dead; one more makes the full 1000.
    vi.advanceTimersByTime(999);
    await expect.element(button).toBeDisabled();
    vi.advanceTimersByTime(1);
    await expect.element(button).toBeEnabled();
  };
  await expectAliveAfterASecond();

  hasFocus.mockReturnValue(false);
  window.dispatchEvent(new Event('blur'));
  // Time spent in the background doesn't count, however long it is.
  vi.advanceTimersByTime(5000);
  await expect.element(button).toBeDisabled();
  hasFocus.mockReturnValue(true);
  window.dispatchEvent(new Event('focus'));
  await expectAliveAfterASecond();

  button.element().focus();
  // A progress of 0 already counts as sending.
  setShareExtensionState({ progress: 0 });
  await expect.element(button).toBeDisabled();
  await expect.element(button).toHaveFocus();
});
