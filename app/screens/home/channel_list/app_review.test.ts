import { Navigation, navigationView } from '@platform/navigation/navigation';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { storeDontAskForReview, storeFirstLaunch, storeLastAskForReview } from '@/actions/local/global';
import { Launch, Screens } from '@/constants';
import { DatabaseManagerSingleton as databases } from '@/database/manager/database_manager';
import { getFirstLaunch } from '@/database/queries/app/global';
import { MemoryEngine } from '@/database/testing/memory_engine';
import { tryRunAppReview } from './app_review';

vi.mock('@platform/device/store_review', () => ({ StoreReview: { isAvailable: async () => true } }));
vi.mock('@/constants/build_config', async (load) => {
  const { BuildConfig } = await load<typeof import('@/constants/build_config')>();
  return { BuildConfig: { ...BuildConfig, ShowReview: true } };
});

const DAY = 24 * 60 * 60 * 1000;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: 1000 });
  const engine = await MemoryEngine.create();
  databases.setUp(() => engine);
  await databases.createAppDatabase();
});
afterEach(async () => {
  vi.useRealTimers();
  Navigation.reset();
  await databases.reset();
});

/** Lets that time pass and tries again. Returns the properties of the review overlay if it opens. */
async function tryAfter(time: number) {
  vi.setSystemTime(Date.now() + time);
  await tryRunAppReview(Launch.Normal, { coldStart: true });
  return navigationView.display().overlays.find(({ name }) => name === Screens.REVIEW_APP)?.props;
}

test('only a plain start counts as the first launch', async () => {
  await tryRunAppReview(Launch.DeepLink, { coldStart: true });
  await tryRunAppReview(Launch.Normal);
  expect(await getFirstLaunch()).toBe(0);
  expect(await tryAfter(0)).toBeUndefined();
  await expect.poll(getFirstLaunch).toBe(1000);
});

test.each([
  ['14 days after the first launch', storeFirstLaunch, 14, false],
  ['90 days after the last question', storeLastAskForReview, 90, true],
])('the question comes more than %s', async (_, store, days, hasAskedBefore) => {
  await store();
  expect(await tryAfter(days * DAY)).toBeUndefined();
  expect(await tryAfter(1)).toEqual({ hasAskedBefore });
});

test('a clock that was ahead doesn’t put the question off until that time has come', async () => {
  await storeLastAskForReview();
  expect(await tryAfter(-1)).toEqual({ hasAskedBefore: true });
});

test('who doesn’t want to be asked isn’t', async () => {
  await storeFirstLaunch();
  await storeDontAskForReview();
  expect(await tryAfter(100 * DAY)).toBeUndefined();
});
