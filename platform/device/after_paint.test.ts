import { afterEach, expect, test, vi } from 'vitest';
import { afterPaint } from './after_paint';

afterEach(() => vi.unstubAllGlobals());

test('work goes on when the page is hidden before its frame comes', async () => {
  const page = Object.assign(new EventTarget(), { visibilityState: 'visible' });
  vi.stubGlobal('document', page);
  vi.stubGlobal('requestAnimationFrame', () => 0);
  const painted = afterPaint();
  page.visibilityState = 'hidden';
  page.dispatchEvent(new Event('visibilitychange'));
  await expect(painted).resolves.toBeUndefined();
});
