import { type StyleProp, StyleSheet, type TextStyle } from 'react-native';
import type { Theme } from '@/constants/preferences';
import { onceForEach } from '@/utils/async/once_for_each';
import { isDark } from '@/utils/theme/color';

type NamedStyles = Parameters<typeof StyleSheet.create>[0];

/** Declares styles that depend on the theme. They are created once for each theme, when they are first used. */
export const makeStyleSheetFromTheme = <Styles extends NamedStyles>(
  getStyles: (theme: Theme) => Styles & NamedStyles,
): ((theme: Theme) => Readonly<Styles>) => onceForEach((theme: Theme) => StyleSheet.create(getStyles(theme)));

/** Declares styles that depend on a size, and creates them once for each. The browser handles inline styles slowly. */
export function makeStyleSheetFromSize<Styles extends NamedStyles>(
  getStyles: (size: number) => Styles & NamedStyles,
): (size: number) => Readonly<Styles> {
  const sheets = new Map<number, Readonly<Styles>>();
  return (size) => {
    const sheet = sheets.get(size) ?? StyleSheet.create(getStyles(size));
    sheets.set(size, sheet);
    return sheet;
  };
}

/** Joins styles and lists of styles. Later ones override earlier ones. Runs for each text, where `flat` is too slow. */
export function concatStyles(...styles: StyleProp<TextStyle>[]): StyleProp<TextStyle>[] {
  const all: StyleProp<TextStyle>[] = [];
  for (const style of styles) {
    if (Array.isArray(style)) all.push(...style);
    else all.push(style);
  }
  return all;
}

export const getKeyboardAppearanceFromTheme = ({ centerChannelBg }: Theme) =>
  isDark(centerChannelBg) ? 'dark' : 'light';
