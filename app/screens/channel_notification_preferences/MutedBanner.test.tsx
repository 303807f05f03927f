/*
 * Renders the banner in a real browser under cramped conditions, with German texts, doubled font
 * size and a window 320 wide, and checks that the unmute button is visible and that the banner has
 * no height once unmuted.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { LocaleProvider } from '@/hooks/user_locale';
import { MutedBanner } from './MutedBanner';

test('the way to unmute is in sight with the longest texts, at twice the size in a narrow window, and folds up', async () => {
  const server = await openTestServer();
  const { style } = document.documentElement;
  style.fontSize = '200%';
  // The document and the window outlast this test, so both are put back even if it fails.
  onTestFinished(async () => {
    style.fontSize = '';
    await page.viewport(390, 844);
    await server.close();
  });
  await page.viewport(320, 1200);
  const banner = (isMuted: boolean) =>
    server.frame(
      <LocaleProvider locale="de">
        <MutedBanner channelId="c1" isMuted={isMuted} />
      </LocaleProvider>,
    );
  const { baseElement, getByRole, rerender } = await render(banner(true));
  await expect.element(getByRole('button', { name: 'Stummschaltung aufheben' })).toBeInViewport({ ratio: 0.99 });
  // Polls the height because folding is animated.
  await rerender(banner(false));
  await expect.poll(() => baseElement.querySelector<HTMLElement>('[inert]')?.offsetHeight).toBe(0);
});
