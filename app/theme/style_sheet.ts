import { StyleSheet } from 'react-native';
import type { Theme } from '@/constants/preferences';
import { isDark } from '@/utils/color';

type NamedStyles = Parameters<typeof StyleSheet.create>[0];

/** Declares styles that depend on the theme. They are made once for each theme, when they are first asked for. */
export function makeStyleSheetFromTheme<Styles extends NamedStyles>(
  getStyles: (theme: Theme) => Styles & NamedStyles,
): (theme: Theme) => Readonly<Styles> {
  const sheets = new WeakMap<Theme, Readonly<Styles>>();
  return (theme) => {
    const sheet = sheets.get(theme) ?? StyleSheet.create(getStyles(theme));
    sheets.set(theme, sheet);
    return sheet;
  };
}

/** One list of all the styles, later ones over earlier. */
export const concatStyles = <Styles extends unknown[]>(...styles: Styles) => styles.flat();

export const getKeyboardAppearanceFromTheme = ({ centerChannelBg }: Theme) =>
  isDark(centerChannelBg) ? 'dark' : 'light';
