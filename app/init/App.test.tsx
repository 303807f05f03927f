import { restartApp } from '@platform/device/window_pause';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { App } from './App';
import { obstacle } from './obstacles';

vi.mock('@platform/device/window_pause', () => ({ restartApp: vi.fn() }));

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.clearAllMocks();
});

test('a start that gets no answer can be begun anew', async () => {
  const { getByRole } = await render(<App />);
  const retry = getByRole('button', { name: 'Retry' });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(retry.query()).toBeNull();
  await vi.advanceTimersByTimeAsync(10_000);
  await expect.element(retry).toBeInTheDocument();
  retry.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(restartApp).toHaveBeenCalledOnce();
});

test('what was chosen at an obstacle can’t be broken off', async () => {
  const { getByRole } = await render(<App />);
  obstacle.next({ title: 'Damaged', choices: [{ label: 'Load again', choose: () => {} }] });
  const choice = getByRole('button');
  await expect.element(choice).toBeInTheDocument();
  choice.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  await expect.element(choice).not.toBeInTheDocument();
  await vi.advanceTimersByTimeAsync(30_000);
  await new Promise(requestAnimationFrame);
  expect(choice.query()).toBeNull();
});
