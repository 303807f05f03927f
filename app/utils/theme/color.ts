/** Red, green and blue from 0 to 255, alpha from 0 to 1. */
interface ColorComponents {
  red: number;
  green: number;
  blue: number;
  alpha: number;
}

const FUNCTIONAL = /^rgba?\((\d+),(\d+),(\d+)(?:,([\d.]+))?\)$/;

/** Reads "#rgb", "#rrggbb" (digits after these are ignored) and "rgba(r,g,b,a)". Any other text gives NaN. */
export function getComponents(color: string): ColorComponents {
  const [, red = '', green = '', blue = '', alpha = '1'] = FUNCTIONAL.exec(color) ?? [];
  if (red) return { red: Number(red), green: Number(green), blue: Number(blue), alpha: Number(alpha) };

  const digits = color.replace(/^#/, '').replace(/^(.)(.)(.)$/, '$1$1$2$2$3$3');
  const part = (start: number) => Number.parseInt(digits.slice(start, start + 2), 16);
  return { red: part(0), green: part(2), blue: part(4), alpha: 1 };
}

/** Whether `getComponents` can read the text. */
export const isColor = (text: string): boolean => !Object.values(getComponents(text)).some(Number.isNaN);

export function changeOpacity(color: string, opacity: number): string {
  const components = getComponents(color);
  return toText({ ...components, alpha: components.alpha * opacity });
}

/**
 * For less important texts: the palest shade that is readable on every background of the built-in themes. For people who
 * ask for more contrast, page.css gives it to all texts that are paler.
 */
export const quietText = (color: string) => changeOpacity(color, 0.76);

/**
 * For texts in a colour that is pale on a channel's ground. For people who ask for more contrast, page.css mixes it with
 * that of `plain` texts. Grounds of pale texts and small signs take it as well. The name that is never set is there
 * because styles take no other function than `var`.
 */
export const colouredText = (color: string, plain: string) =>
  `var(--none, color-mix(in srgb, ${plain} var(--plain-share, 0%), ${color}))`;

/**
 * For a ground beside others, on which what is meant for the ground `clear` must be readable as well. For people who ask
 * for more contrast, it is that one.
 */
export const clearGround = (ground: string, clear: string) =>
  `var(--none, color-mix(in srgb, ${clear} var(--clear-share, 0%), ${ground}))`;

/** The resting frame of a field. It is faint, but for people who ask for more contrast page.css has a clear one. */
export const fieldFrame = (color: string, opacity = 0.16) => `var(--field-frame, ${changeOpacity(color, opacity)})`;

/** Mixes two colours. `ratio` is the share of the foreground, from 0 to 1. */
export function blendColors(
  background: string,
  foreground: string,
  { ratio, asHex = false }: { ratio: number; asHex?: boolean },
): string {
  const back = getComponents(background);
  const front = getComponents(foreground);
  const mix = (of: keyof ColorComponents) => (1 - ratio) * back[of] + ratio * front[of];
  const red = Math.floor(mix('red'));
  const green = Math.floor(mix('green'));
  const blue = Math.floor(mix('blue'));
  if (!asHex) return toText({ red, green, blue, alpha: mix('alpha') });
  return `#${[red, green, blue].map((part) => part.toString(16).padStart(2, '0')).join('')}`;
}

/** The hue in whole degrees, from 0 to 359. A grey has 0. @public */
export function hexToHue(color: string): number {
  const { red, green, blue } = getComponents(color);
  const largest = Math.max(red, green, blue);
  const range = largest - Math.min(red, green, blue);
  if (!range) return 0;
  const degrees = (start: number, one: number, other: number) =>
    (Math.round(start + ((one - other) / range) * 60) + 360) % 360;
  if (red === largest) return degrees(0, green, blue);
  return green === largest ? degrees(120, blue, red) : degrees(240, red, green);
}

/** Whether light text is easier to read on this colour than dark text. */
export function isDark(color: string): boolean {
  const { red, green, blue } = getComponents(color);
  return (299 * red + 587 * green + 114 * blue) / 1000 < 128;
}

const toText = ({ red, green, blue, alpha }: ColorComponents) => `rgba(${red},${green},${blue},${alpha})`;
