import { NavigationRoot } from '@platform/navigation/NavigationRoot';
import { Navigation } from '@platform/navigation/navigation';
import { registerComponent } from '@platform/navigation/screen_registry';
import { IntlProvider } from 'react-intl';
import { FlatList, InteractionManager, Text } from 'react-native';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Preferences, Screens } from '@/constants';
import { bottomSheet, dismissAllModals, dismissBottomSheet } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { isTablet } from '@/utils/device';
import { BottomSheet } from './BottomSheet';

const PHONE = [390, 844] as const;
const FOOTER = () => <Text>footer</Text>;

const Rows = () => (
  <FlatList
    data={Array.from({ length: 40 }, (_, index) => `row ${index}.`)}
    keyExtractor={String}
    renderItem={({ item }) => <Text style={{ height: 50 }}>{item}</Text>}
    testID="rows"
  />
);
const open = (snapPoints: readonly (number | string)[]) =>
  bottomSheet({
    title: 'Rows',
    renderContent: () => <Rows />,
    footerComponent: FOOTER,
    snapPoints,
    theme: Preferences.THEMES.denim,
    closeButtonId: 'close-rows',
  });
const rows = () => page.getByTestId('rows');
/** The height of the sheet. Its rows begin 20 points below its upper edge. */
const height = () => Math.round(innerHeight - rows().element().getBoundingClientRect().top + 20);
const atRest = () => new Promise<void>((resolve) => InteractionManager.runAfterInteractions(resolve));
/** Drags the rows with the mouse. */
const drag = (distance: number) =>
  userEvent.dragAndDrop(rows(), page.getByTestId('floor'), {
    sourcePosition: { x: 100, y: 30 },
    targetPosition: { x: 100, y: innerHeight - height() + 50 + distance },
    force: true,
  });

/** A sheet keeps the form in which it has opened, and the window takes its new size a little later. */
async function becomeTablet() {
  await page.viewport(1024, 768);
  await expect.poll(isTablet).toBe(true);
}

beforeEach(async () => {
  await page.viewport(...PHONE);
  registerComponent(Screens.HOME, () => () => <Text>home</Text>);
  registerComponent(Screens.BOTTOM_SHEET, () => BottomSheet);
  await render(
    <IntlProvider locale="en">
      <div data-testid="floor" style={{ inset: 0, position: 'fixed' }}>
        <NavigationRoot />
      </div>
    </IntlProvider>,
  );
  await Navigation.setRoot({ name: Screens.HOME });
});
afterEach(() => {
  NavigationStoreSingleton.reset();
  InteractionManager.reset();
});

test('it is dragged between its rests, hands over to the list in it, and is dragged away', async () => {
  await open([1, '50%', '80%']);
  await expect.element(page.getByRole('dialog', { name: 'Rows' })).toBeInTheDocument();
  await expect.element(rows()).toBeInTheDocument();
  const heights: number[] = [];
  void InteractionManager.runAfterInteractions(() => heights.push(height()));
  await expect.poll(() => heights).toEqual([422]); // `runAfterInteractions` waits until the sheet is at rest.
  // Browsers may scroll an element into view when it gets the focus.
  page.getByText('row 3.').element().scrollIntoView();
  expect(height()).toBe(422);
  rows().element().scrollTop = 0;
  await drag(-350);
  await expect.poll(height).toBe(675);
  expect(rows().element().scrollTop).toBeGreaterThan(50);
  rows().element().scrollTop = 0;
  await drag(300);
  await expect.poll(height).toBe(422);
  await drag(380);
  await expect.poll(Navigation.openIds).toEqual([Screens.HOME]);
});

test.each([
  ['the app asks for it', () => dismissBottomSheet()],
  ['one goes back', () => Navigation.goBack()],
  ['a screen reader presses “Close”', () => page.getByRole('button', { name: 'Close' }).click({ force: true })],
  [
    'one taps beside it',
    () => userEvent.click(page.getByTestId('floor'), { position: { x: 100, y: 100 }, force: true }),
  ],
])('it slides away when %s', async (_, close) => {
  await open([1, 300]);
  await expect.element(rows()).toBeVisible();
  await atRest();
  await close();
  await expect.poll(Navigation.openIds).toEqual([Screens.HOME]);
});

test('Escape pressed again doesn’t hold up one that slides away', async () => {
  await open([1, '80%']);
  await expect.element(rows()).toBeVisible();
  await atRest();
  const press = () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', cancelable: true }));
  press();
  const moves = document.getAnimations();
  press();
  expect(moves.map(({ playState }) => playState)).toEqual(['running', 'running', 'running']);
  await expect.poll(Navigation.openIds).toEqual([Screens.HOME]);
});

test('one that was taken away while it slid doesn’t close the next', async () => {
  await open([1, 300]);
  await expect.element(rows()).toBeVisible();
  await atRest();
  void dismissBottomSheet();
  await dismissAllModals();
  await expect.element(rows()).not.toBeInTheDocument();
  await open([1, 300]);
  await expect.element(rows()).toBeVisible();
  await atRest();
  expect(Navigation.openIds()).toEqual([Screens.BOTTOM_SHEET, Screens.HOME]);
});

test('it reaches the lower edge of a turned phone, where its last rest would be the lower one', async () => {
  await page.viewport(844, 390);
  await open([1, 350, '80%']);
  await expect.element(rows()).toBeVisible();
  await atRest();
  const sheet = rows().element().closest('[style*="translateY"]');
  expect([height(), sheet?.getBoundingClientRect().bottom]).toEqual([350, 390]);
});

test.each([
  { highest: 300, least: 150, most: 300 },
  { highest: '80%', least: 400, most: 620 },
])('on a tablet the window is as high as $highest asks, with the footer below, and goes at once', async (height) => {
  await becomeTablet();
  await open([1, height.highest]);
  await expect.element(page.getByText('footer')).toBeVisible();
  const list = rows().element().getBoundingClientRect();
  expect(list.height).toBeGreaterThan(height.least);
  expect(list.height).toBeLessThan(height.most);
  expect(page.getByText('footer').element().getBoundingClientRect().top).toBeGreaterThanOrEqual(list.bottom);
  void dismissBottomSheet();
  expect(Navigation.openIds()).toEqual([Screens.HOME]);
});

test('on a tablet a sheet with little in it has no empty room', async () => {
  await becomeTablet();
  const renderContent = () => <Text style={{ height: 100 }}>little</Text>;
  await bottomSheet({
    title: 'Few',
    renderContent,
    footerComponent: FOOTER,
    snapPoints: [1, 400, '80%'],
    theme: Preferences.THEMES.denim,
    closeButtonId: 'close-few',
  });
  await expect.element(page.getByText('footer')).toBeVisible();
  const edgesOf = (text: string) => page.getByText(text).element().getBoundingClientRect();
  await expect.poll(() => edgesOf('footer').top - edgesOf('little').bottom).toBeLessThan(30);
});
