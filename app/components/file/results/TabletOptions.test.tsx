/*
 * Checks in a real browser window that the open menu calls `onClose` once the window's dimensions
 * change.
 */
import { Text } from 'react-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { LocaleProvider } from '@/hooks/user_locale';
import { TabletOptions } from './TabletOptions';

test('the menu of a file closes when the tablet is turned, since its row is elsewhere then', async () => {
  // Registered before the first resize, so the viewport is set back even if a check fails.
  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(1024, 768);
  const onClose = vi.fn();
  const screen = await render(
    <LocaleProvider locale="en">
      <TabletOptions row={{ x: 300, y: 200, width: 700, height: 60 }} onClose={onClose}>
        <Text>Copy link</Text>
      </TabletOptions>
    </LocaleProvider>,
  );
  await expect.element(screen.getByText('Copy link')).toBeInViewport();
  // Without this check, a menu that closes right after opening would pass too.
  expect(onClose).not.toHaveBeenCalled();
  await page.viewport(768, 1024);
  await expect.poll(() => onClose.mock.calls.length).toBeGreaterThan(0);
});
