/*
 * Renders the banner on a test server and checks when a dismissal holds. The configuration is
 * changed while the banner is mounted, so the tests also cover that it follows the database
 * without being opened again.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { AnnouncementBanner } from './AnnouncementBanner';

let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  server = await openTestServer();
});
afterEach(() => server.close());

// The last three texts are valid JSON. Parsed on the way back from storage, `2025` is a number and
// `true` a boolean, so a plain comparison with the configured string would show the banner again.
test.each(['Closed **today**', '2025', 'true', '"Hello"'])('once dismissed, %s stays away', async (BannerText) => {
  await server.setConfig({ EnableBanner: 'true', AllowBannerDismissal: 'true', BannerText });
  const screen = await render(server.frame(<AnnouncementBanner />));
  const banner = screen.getByTestId('announcement_banner');
  // The strip shows plain text, so `Closed **today**` is looked for as `Closed today`.
  const text = BannerText.replaceAll('*', '');
  await expect.element(banner).toHaveTextContent(text);
  await userEvent.click(screen.getByRole('button', { name: 'Dismiss announcement' }));
  await expect.element(banner).not.toHaveTextContent(text);
});

test('another text shows again, and so does a dismissed one that has to be seen', async () => {
  await server.setConfig({ EnableBanner: 'true', AllowBannerDismissal: 'true', BannerText: 'One' });
  const screen = await render(server.frame(<AnnouncementBanner />));
  const banner = screen.getByTestId('announcement_banner');
  await userEvent.click(screen.getByRole('button', { name: 'Dismiss announcement' }));
  await expect.element(banner).not.toHaveTextContent('One');
  await server.setConfig({ BannerText: 'Two' });
  await expect.element(banner).toHaveTextContent('Two');
  // `Two` was never dismissed, so `One` is still the last dismissed text. It shows again only
  // because dismissal is no longer allowed.
  await server.setConfig({ AllowBannerDismissal: 'false', BannerText: 'One' });
  await expect.element(banner).toHaveTextContent('One');
  await server.setConfig({ EnableBanner: 'false' });
  await expect.element(banner).not.toHaveTextContent('One');
});
