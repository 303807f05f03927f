/*
 * Plays through the review prompt and the feedback prompt that can follow it, with spies for the
 * store, the server's client and the stored answers. Each test sets up its own spies or window
 * first and then calls `ask`, which resets the shared ones and shows the overlay. Effects that
 * come after the card's slide are polled for.
 */
import { StoreReview } from '@platform/device/store_review';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { storeDontAskForReview, storeLastAskForReview } from '@/actions/local/global';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { General, Screens } from '@/constants';
import { showReviewOverlay } from '@/navigation/navigation';
import { ReviewApp } from './ReviewApp';
import { ShareFeedback } from './ShareFeedback';

// Wraps the module's real functions in spies, so `ask` can replace two of them while the others go
// on working.
vi.mock('@/actions/local/global', { spy: true });

const { getServer, show } = openTestPostScreens({
  [Screens.REVIEW_APP]: ReviewApp,
  [Screens.SHARE_FEEDBACK]: ShareFeedback,
});

async function ask(hasAskedBefore: boolean) {
  // The reset drops the calls of earlier tests, without which `toHaveBeenCalledOnce` would count
  // those as well.
  vi.mocked(storeLastAskForReview).mockReset().mockResolvedValue([]);
  vi.mocked(storeDontAskForReview).mockReset().mockResolvedValue([]);
  await show();
  await showReviewOverlay(hasAskedBefore);
}

// With `false` the prompt counts as the first one, so it has no button to end the asking.
test('who loves the app is led to the store, once the prompt is gone', async () => {
  const request = vi.spyOn(StoreReview, 'request').mockResolvedValue();
  await ask(false);
  await button('Love it!').click();
  expect(button("Don't ask me again").query()).toBeNull();
  await expect.poll(() => request.mock.calls.length).toBe(1);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(storeLastAskForReview).toHaveBeenCalledOnce();
});

// The manifest with the plugin's id lets the second prompt appear. Looking up the bot fails, and
// still the feedback action has to be called.
test('who doesn’t is asked for feedback where the server takes it, also without its bot', async () => {
  const { client } = getServer();
  vi.spyOn(client, 'getPluginsManifests').mockResolvedValue([{ id: General.NPS_PLUGIN_ID, version: '1' }]);
  vi.spyOn(client, 'getUserByUsername').mockRejectedValue(new Error('No such user'));
  const giveFeedback = vi.spyOn(client, 'npsGiveFeedbackAction').mockRejectedValue(new Error('offline'));
  await ask(false);
  await button('Needs work').click();
  await button('Yes').click();
  await expect.poll(() => giveFeedback.mock.calls.length).toBe(1);
});

test('a later prompt can end the asking', async () => {
  await ask(true);
  await button("Don't ask me again").click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(storeDontAskForReview).toHaveBeenCalledOnce();
});

test('on a turned phone the answers are in view', async () => {
  await page.viewport(740, 360);
  // Registered before the expectation, so the window gets its upright size back even if the test
  // fails.
  onTestFinished(() => page.viewport(390, 844));
  await ask(false);
  await expect.element(button('Love it!')).toBeInViewport({ ratio: 0.99 });
});
