import { StyleSheet, type ViewStyle } from 'react-native';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Preferences } from '@/constants';
import { changeOpacity } from '@/utils/theme/color';
import { Button } from './Button';
import { buttonBackgroundStyle, buttonTextStyle } from './button_styles';

const theme = Preferences.THEMES.denim;
const { buttonBg, buttonColor, errorTextColor, sidebarText, sidebarTextActiveBorder } = theme;
const flatten = (style: ViewStyle[]) => StyleSheet.flatten(style);

test.each<[Parameters<typeof buttonBackgroundStyle>, ViewStyle, string]>([
  [[theme], { height: 40, backgroundColor: buttonBg }, buttonColor],
  [[theme, 'lg', 'primary', 'destructive'], { height: 48, backgroundColor: errorTextColor }, buttonColor],
  [[theme, 's', 'primary', 'default', 'hover'], { backgroundColor: 'rgba(25,80,199,1)' }, buttonColor],
  [[theme, 's', 'primary', 'inverted'], { backgroundColor: buttonColor }, buttonBg],
  [[theme, 's', 'secondary', 'destructive'], { borderColor: errorTextColor, borderWidth: 1 }, errorTextColor],
  [
    [theme, 's', 'secondary', 'default', 'focus'],
    { backgroundColor: changeOpacity(buttonBg, 0), borderColor: sidebarTextActiveBorder, borderWidth: 2 },
    buttonBg,
  ],
  [[theme, 's', 'tertiary', 'inverted'], { backgroundColor: changeOpacity(sidebarText, 0.12) }, sidebarText],
  [[theme, 's', 'link', 'destructive', 'active'], { backgroundColor: 'transparent' }, errorTextColor],
])('how a button looks (%#)', ([, size, emphasis, type, state], background, color) => {
  expect(flatten(buttonBackgroundStyle(theme, size, emphasis, type, state))).toMatchObject(background);
  expect(flatten(buttonTextStyle(theme, size, emphasis, type))).toMatchObject({ color });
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
  await userEvent.click(disabled, { force: true });
  expect(onPress).not.toHaveBeenCalled();
  await userEvent.click(screen.getByRole('button', { name: 'Pale' }));
  expect(onPress).toHaveBeenCalledOnce();
});
