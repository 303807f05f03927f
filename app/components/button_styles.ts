/*
 * Works out the look of buttons from the theme and a size, emphasis, type and state. The two style
 * functions return arrays of a fixed style, a style for the size and the colours, in which later
 * entries win. The colours start from one base that colorOf picks by type: backgroundOf turns it
 * into a fill, tint or border, and labelColorOf uses it for labels that aren't on a primary
 * button. Links get no background, and disabled buttons take their grey straight from the theme,
 * so neither background uses that base.
 */
import { StyleSheet, type TextStyle, type ViewStyle } from 'react-native';
import type { Theme } from '@/constants/preferences';
import { blendColors, changeOpacity } from '@/utils/theme/color';

/**
 * These three lists feed both the union types below and the loops of getBackgroundStyles, so a new
 * name appears in both at once.
 */
const EMPHASES = ['primary', 'secondary', 'tertiary', 'link'] as const;
const TYPES = ['default', 'destructive', 'inverted', 'disabled'] as const;
const STATES = ['default', 'hover', 'active', 'focus'] as const;

export type ButtonSize = keyof typeof buttonSizeStyles;
export type ButtonEmphasis = (typeof EMPHASES)[number];
export type ButtonType = (typeof TYPES)[number];
export type ButtonState = (typeof STATES)[number];

export interface ButtonLook {
  size?: ButtonSize;
  emphasis?: ButtonEmphasis;
  type?: ButtonType;
  state?: ButtonState;
}

/** The style of a button's background, for screens that draw buttons themselves. */
export const buttonBackgroundStyle = (
  theme: Theme,
  { size = 'm', emphasis = 'primary', type = 'default', state = 'default' }: ButtonLook = {},
): ViewStyle[] => [buttonStyles.main, buttonSizeStyles[size], backgroundOf(theme, emphasis, { type, state })];

/** The style of a button's label. */
export const buttonTextStyle = (
  theme: Theme,
  { size = 'm', emphasis = 'primary', type = 'default' }: ButtonLook = {},
): TextStyle[] => [buttonTextStyles.main, buttonTextSizeStyles[size], { color: labelColorOf(theme, emphasis, type) }];

/** The backgrounds of all kinds of buttons, by emphasis, type and state. @public */
export const getBackgroundStyles = (theme: Theme) =>
  tableOf(EMPHASES, (emphasis) =>
    tableOf(TYPES, (type) => tableOf(STATES, (state) => backgroundOf(theme, emphasis, { type, state }))),
  );

/**
 * Object.fromEntries types its keys as plain strings, hence the cast. It holds because each name
 * gets exactly one cell. Nested three deep in getBackgroundStyles, this gives 4 × 4 × 4 = 64
 * styles.
 */
const tableOf = <Name extends string, Cell>(names: readonly Name[], cellOf: (name: Name) => Cell) =>
  Object.fromEntries(names.map((name) => [name, cellOf(name)])) as Record<Name, Cell>;

export const buttonStyles = StyleSheet.create({
  main: { alignItems: 'center', borderRadius: 4, flexGrow: 0, justifyContent: 'center' },
  fullWidth: { width: '100%' },
});

export const buttonSizeStyles = StyleSheet.create({
  xs: { height: 24, paddingHorizontal: 10, paddingVertical: 6 },
  s: { height: 32, paddingHorizontal: 16, paddingVertical: 10 },
  m: { height: 40, paddingHorizontal: 20, paddingVertical: 12 },
  lg: { height: 48, paddingHorizontal: 24, paddingVertical: 14 },
});

/**
 * The negative margin takes back most of the vertical padding, so a label grows by only 2 × (5 −
 * 4) = 2. In size m a line of 14 thus takes 16, just what a height of 40 leaves between two
 * paddings of 12. Change margin and padding together.
 */
export const buttonTextStyles = StyleSheet.create({
  main: {
    fontFamily: 'OpenSans-SemiBold',
    fontWeight: '600',
    marginVertical: -4,
    paddingHorizontal: 1,
    paddingVertical: 5, // the browser cuts off text at the padding, and some letters reach below their line
  },
  underline: { textDecorationLine: 'underline' },
});

export const buttonTextSizeStyles = StyleSheet.create({
  xs: { fontSize: 11, letterSpacing: 0.02, lineHeight: 10 },
  s: { fontSize: 12, lineHeight: 12 },
  m: { fontSize: 14, lineHeight: 14 },
  lg: { fontSize: 16, lineHeight: 18 },
});

function backgroundOf(
  theme: Theme,
  emphasis: ButtonEmphasis,
  { type, state }: { type: ButtonType; state: ButtonState },
): ViewStyle {
  // Comes before the check for 'disabled', so a disabled link has no background either and only
  // its label turns grey.
  if (emphasis === 'link') return { backgroundColor: 'transparent' };
  // The state is ignored from here on: a disabled button looks the same when hovered or focused.
  if (type === 'disabled') return disabledBackground(theme.centerChannelColor, emphasis);

  const color = colorOf(theme, emphasis, type);
  if (emphasis === 'primary') return filled(color, state);

  // A destructive button keeps a paler form of its own colour for the focus border, while default
  // and inverted ones share a colour from the theme.
  const focusColor = type === 'destructive' ? changeOpacity(color, 0.68) : theme.sidebarTextActiveBorder;
  const border = state === 'focus' ? { borderColor: focusColor, borderWidth: 2 } : undefined;
  if (emphasis === 'tertiary') {
    const tints = type === 'inverted' ? STRONG_TINTS : TINTS;
    return { backgroundColor: changeOpacity(color, tints[state]), ...border };
  }
  // `border` must be spread last. On focus it replaces the outline of width 1 with one of width 2;
  // in other states it is undefined and adds nothing.
  return { backgroundColor: changeOpacity(color, VEILS[state]), borderColor: color, borderWidth: 1, ...border };
}

/**
 * Opacities of the base colour by state: VEILS for secondary buttons, whose background is clear
 * until hovered, and the tints for tertiary ones. A hovered secondary button gets 0.08, a hovered
 * tertiary one 0.12, or 0.16 if it is inverted.
 */
const VEILS = { default: 0, hover: 0.08, active: 0.16, focus: 0 };
const TINTS = { default: 0.08, hover: 0.12, active: 0.16, focus: 0.08 };
const STRONG_TINTS = { default: 0.12, hover: 0.16, active: 0.24, focus: 0.08 };

/**
 * Secondary buttons keep their outline when disabled. The flat tint is for primary and tertiary
 * ones, as links never get here.
 */
const disabledBackground = (color: string, emphasis: ButtonEmphasis): ViewStyle =>
  emphasis === 'secondary'
    ? { backgroundColor: changeOpacity(color, 0), borderColor: changeOpacity(color, 0.32), borderWidth: 1 }
    : { backgroundColor: changeOpacity(color, 0.08) };

function filled(color: string, state: ButtonState): ViewStyle {
  if (state === 'focus') {
    return { backgroundColor: color, borderColor: changeOpacity('#FFFFFF', 0.32), borderWidth: 2 };
  }
  if (state === 'default') return { backgroundColor: color };
  // Only 'hover' and 'active' get this far. They mix the fill with black, at a ratio of 0.08 and
  // 0.16.
  return { backgroundColor: blendColors(color, '#000000', { ratio: state === 'hover' ? 0.08 : 0.16 }) };
}

/** The colour that fills a primary button. Other buttons use it for their label, border and tint. */
function colorOf(theme: Theme, emphasis: ButtonEmphasis, type: ButtonType) {
  if (type === 'destructive') return theme.errorTextColor;
  if (type === 'inverted') return emphasis === 'tertiary' ? theme.sidebarText : theme.buttonColor;
  return theme.buttonBg;
}

function labelColorOf(theme: Theme, emphasis: ButtonEmphasis, type: ButtonType) {
  // Has to come first, because colorOf has no case for 'disabled' and would return theme.buttonBg.
  if (type === 'disabled') return changeOpacity(theme.centerChannelColor, 0.32);
  if (emphasis !== 'primary') return colorOf(theme, emphasis, type);
  // An inverted primary button swaps the two colours: colorOf fills it with buttonColor, so its
  // label takes buttonBg.
  return type === 'inverted' ? theme.buttonBg : theme.buttonColor;
}
