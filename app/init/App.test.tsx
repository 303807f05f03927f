import { restartApp } from '@platform/device/window_pause';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { App } from './App';
import { obstacle } from './obstacles';

vi.mock('@platform/device/window_pause', () => ({ restartApp: vi.fn() }));

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('a start that gets no answer can be begun anew', async () => {
  const { getByRole } = await render(<App />);
  const retry = getByRole('button', { name: 'Retry' });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(retry.query()).toBeNull();
  await vi.advanceTimersByTimeAsync(10_000);
  retry.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(restartApp).toHaveBeenCalledOnce();
});

test('what was chosen at an obstacle can’t be broken off', async () => {
  const { getByRole } = await render(<App />);
  obstacle.next({ title: 'Damaged', choices: [{ label: 'Load again', choose: () => {} }] });
  await vi.advanceTimersByTimeAsync(0);
  getByRole('button')
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }));
  await vi.advanceTimersByTimeAsync(30_000);
  expect(getByRole('button').query()).toBeNull();
});
