import { NavigationRoot } from '@platform/navigation/NavigationRoot';
import { Navigation } from '@platform/navigation/navigation';
import { registerComponent } from '@platform/navigation/screen_registry';
import { Text } from 'react-native';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Launch, Screens } from '@/constants';
import { DatabaseManagerSingleton as manager } from '@/database/manager/database_manager';
import { getOnboardingViewed } from '@/database/queries/app/global';
import { engine } from '@/database/testing/test_database';
import { LocaleProvider } from '@/hooks/user_locale';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { resetToOnboarding } from '@/navigation/roots';
import { Onboarding } from './Onboarding';

const openedServer = vi.fn((_: object) => <Text>server</Text>);
const button = (name: string) => page.getByRole('button', { name, exact: true });
const pageNow = () => document.querySelector('[aria-current="true"]')?.getAttribute('aria-label');
const middleOf = (element: Element) => {
  const { left, right } = element.getBoundingClientRect();
  return Math.round((left + right) / 2);
};
/** Waits until the slide with this title is centred in the window. */
const shows = (title: string) =>
  expect.poll(() => middleOf(page.getByRole('heading', { name: title }).element())).toBe(innerWidth / 2);

beforeEach(async () => {
  manager.setUp(() => engine);
  await manager.init([]);
  registerComponent(Screens.SERVER, () => openedServer);
  registerComponent(Screens.ONBOARDING, () => (props: Parameters<typeof Onboarding>[0]) => (
    <LocaleProvider locale="en">
      <Onboarding {...props} />
    </LocaleProvider>
  ));
  await render(
    <div style={{ display: 'flex', inset: 0, position: 'fixed' }}>
      <NavigationRoot />
    </div>,
  );
  await resetToOnboarding({ launchType: Launch.Normal });
});
afterEach(async () => {
  NavigationStoreSingleton.reset();
  await manager.factoryReset();
  await manager.reset();
});

test('the slides lead to the sign-in, and back goes through them to the first', async () => {
  await shows('Welcome');
  await button('Next').click();
  await shows('Collaborate in real‑time');
  history.back();
  await shows('Welcome');
  expect(Navigation.openIds()).toEqual([Screens.ONBOARDING]);

  await button('Page 4').click();
  await shows('Integrate with tools you love');
  const start = button('Sign in to get started');
  await expect.poll(() => start.element().clientWidth).toBe(Math.round(innerWidth * 0.8));
  expect(await getOnboardingViewed()).toBe(false);
  await start.click();
  await expect.element(page.getByText('server')).toBeVisible();
  expect(openedServer.mock.lastCall?.[0]).toMatchObject({ animated: true, launchType: Launch.Normal });
  await expect.poll(getOnboardingViewed).toBe(true);

  await Navigation.pop();
  await shows('Integrate with tools you love');
  expect(pageNow()).toBe('Page 4');
});

test('with large texts a title still fits its slide', async () => {
  document.documentElement.style.fontSize = '32px';
  onTestFinished(() => void document.documentElement.style.removeProperty('font-size'));
  await shows('Welcome');
  const title = page.getByRole('heading', { name: 'Welcome' }).element();
  const letters = document.createRange();
  letters.selectNodeContents(title);
  expect(letters.getClientRects()).toHaveLength(1); // the word isn't broken
});
