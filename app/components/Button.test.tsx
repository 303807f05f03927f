/*
 * Checks the button in a browser at two levels. The table calls the style functions directly with
 * the denim theme, while the other tests render `Button` and measure what the browser made of it:
 * its computed colour, its reaction to clicks and its size. The split matters because fading,
 * disabling and growing happen in the component, not in the style functions.
 */
import { StyleSheet, View, type ViewStyle } from 'react-native';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Preferences } from '@/constants';
import { changeOpacity } from '@/utils/theme/color';
import { Button } from './Button';
import { type ButtonLook, buttonBackgroundStyle, buttonTextStyle } from './button_styles';

const theme = Preferences.THEMES.denim;
const { buttonBg, buttonColor, errorTextColor, sidebarText, sidebarTextActiveBorder } = theme;
const flatten = (style: ViewStyle[]) => StyleSheet.flatten(style);

// A row holds a look, the part of the background style it must produce, and the label's colour.
// The empty look in the first row pins down the defaults: a height of 40 on `buttonBg`.
test.each<[ButtonLook, ViewStyle, string]>([
  [{}, { height: 40, backgroundColor: buttonBg }, buttonColor],
  [
    { size: 'lg', emphasis: 'primary', type: 'destructive' },
    { height: 48, backgroundColor: errorTextColor },
    buttonColor,
  ],
  [
    { size: 's', emphasis: 'primary', type: 'default', state: 'hover' },
    { backgroundColor: 'rgba(25,80,199,1)' },
    buttonColor,
  ],
  [{ size: 's', emphasis: 'primary', type: 'inverted' }, { backgroundColor: buttonColor }, buttonBg],
  [
    { size: 's', emphasis: 'secondary', type: 'destructive' },
    { borderColor: errorTextColor, borderWidth: 1 },
    errorTextColor,
  ],
  [
    { size: 's', emphasis: 'secondary', type: 'default', state: 'focus' },
    { backgroundColor: changeOpacity(buttonBg, 0), borderColor: sidebarTextActiveBorder, borderWidth: 2 },
    buttonBg,
  ],
  [
    { size: 's', emphasis: 'tertiary', type: 'inverted' },
    { backgroundColor: changeOpacity(sidebarText, 0.12) },
    sidebarText,
  ],
  [
    { size: 's', emphasis: 'link', type: 'destructive', state: 'active' },
    { backgroundColor: 'transparent' },
    errorTextColor,
  ],
])('how a button looks (%#)', (look, background, color) => {
  // `toMatchObject` compares just the properties that a row names, so a row can leave out the
  // height or the border.
  expect(flatten(buttonBackgroundStyle(theme, look))).toMatchObject(background);
  expect(flatten(buttonTextStyle(theme, look))).toMatchObject({ color });
});

test('only a disabled button ignores presses; a look alone disables nothing', async () => {
  const onPress = vi.fn();
  const screen = await render(
    <>
      <Button theme={theme} text="Send" onPress={onPress} disabled iconName="send" />
      <Button theme={theme} text="Pale" onPress={onPress} buttonType="disabled" />
    </>,
  );
  const disabled = screen.getByRole('button', { name: 'Send' });
  expect(getComputedStyle(disabled.element()).backgroundColor).toBe('rgba(28, 88, 217, 0.4)');
  // `force` skips the checks that the element can be clicked, which a disabled button may not
  // pass.
  await userEvent.click(disabled, { force: true });
  expect(onPress).not.toHaveBeenCalled();
  await userEvent.click(screen.getByRole('button', { name: 'Pale' }));
  // Both buttons share one mock, so a single call can only come from "Pale".
  expect(onPress).toHaveBeenCalledOnce();
});

test('a label that is too long takes another line, and only then the button may grow', async () => {
  const labels = ['OK', 'Benachrichtigung zum Ausprobieren an alle Geräte senden'];
  const screen = await render(
    <View style={{ width: 200 }}>
      {labels.map((text) => (
        <Button key={text} iconName="refresh" iconSize={24} onPress={() => {}} size="lg" text={text} theme={theme} />
      ))}
    </View>,
  );
  // The elements come in document order, so the first height belongs to "OK".
  const [fitting, long] = screen
    .getByRole('button')
    .elements()
    .map((button) => button.clientHeight);
  expect(fitting).toBe(48);
  expect(long).toBeGreaterThan(48);
  const label = screen.getByText(/^Benachrichtigung/).element();
  // A word wider than the label would make `scrollWidth` exceed `clientWidth`.
  expect(label.scrollWidth).toBeLessThanOrEqual(label.clientWidth);
});
