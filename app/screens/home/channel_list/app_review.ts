import { isRecent } from '@platform/device/clock';
import { StoreReview } from '@platform/device/store_review';
import { storeFirstLaunch } from '@/actions/local/global';
import { General, Launch } from '@/constants';
import { BuildConfig } from '@/constants/build_config';
import { getDontAskForReview, getFirstLaunch, getLastAskedForReview } from '@/database/queries/app/global';
import { areAllServersSupported } from '@/database/queries/app/servers';
import type { LaunchOptions } from '@/navigation/launch_options';
import { showReviewOverlay } from '@/navigation/navigation';

/** Asks for a review more than `TIME_TO_FIRST_REVIEW` after the first launch, and again after more than `TIME_TO_NEXT_REVIEW`. */
export async function tryRunAppReview(
  launchType: LaunchOptions['launchType'],
  { coldStart = false }: { coldStart?: boolean } = {},
): Promise<void> {
  if (!BuildConfig.ShowReview || !coldStart || launchType !== Launch.Normal) return;
  if (!(await StoreReview.isAvailable()) || !(await areAllServersSupported()) || (await getDontAskForReview())) return;

  const lastAsked = await getLastAskedForReview();
  if (lastAsked) {
    if (!isRecent(lastAsked, General.TIME_TO_NEXT_REVIEW + 1)) await showReviewOverlay(true);
    return;
  }
  const firstLaunch = await getFirstLaunch();
  if (!firstLaunch) void storeFirstLaunch();
  else if (!isRecent(firstLaunch, General.TIME_TO_FIRST_REVIEW + 1)) await showReviewOverlay(false);
}
