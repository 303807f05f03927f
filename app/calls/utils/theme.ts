import { Preferences, type Theme } from '@/constants/preferences';
import { getComponents } from '@/utils/theme/color';

interface CallsTheme extends Theme {
  callsBg: string;
  /** For example "30,50,90". */
  callsBgRgb: string;
  callsBadgeBg: string;
}

/** Each value is from 0 to 255. */
type RGB = Record<'r' | 'g' | 'b', number>;

/** The hue in degrees; saturation and lightness in percent. */
type HSL = Record<'h' | 's' | 'l', number>;

const BASE_LIGHTNESS = 16;
/** 16 % of 255. */
const BADGE_LIFT = 41;

/** Adds the colours of calls to a theme. Calls are always dark, in the hue of the theme's sidebar. */
export function makeCallsTheme(theme: Theme): CallsTheme {
  const { baseColorRGB: base, badgeBgRGB } = makeCallsBaseAndBadgeRGB(theme.sidebarBg);
  return {
    ...theme,
    callsBg: rgbToCSS(base),
    callsBgRgb: `${base.r},${base.g},${base.b}`,
    callsBadgeBg: rgbToCSS(badgeBgRGB),
  };
}

export function makeCallsBaseAndBadgeRGB(color: string): { baseColorRGB: RGB; badgeBgRGB: RGB } {
  const base = hslToRGB({ ...rgbToHSL(readRGB(color)), l: BASE_LIGHTNESS });
  return { baseColorRGB: base, badgeBgRGB: { r: base.r + BADGE_LIFT, g: base.g + BADGE_LIFT, b: base.b + BADGE_LIFT } };
}

/** Reads "#rrggbb". Throws for any other text. @public */
export function hexToRGB(color: string): RGB {
  if (!/^#[\da-f]{6}$/i.test(color)) throw new Error(`invalid hex color string '${color}'`);
  const { red: r, green: g, blue: b } = getComponents(color);
  return { r, g, b };
}

/** Reads a colour. Custom themes may contain any text: if it isn't a colour, the default theme's sidebar is used. */
function readRGB(color: string): RGB {
  const { red: r, green: g, blue: b } = getComponents(color);
  const isColor = [r, g, b].every((part) => part >= 0 && part <= 255);
  return isColor ? { r, g, b } : readRGB(Preferences.THEMES.denim.sidebarBg);
}

export function rgbToHSL(color: RGB): HSL {
  const [r, g, b] = [color.r / 255, color.g / 255, color.b / 255];
  const largest = Math.max(r, g, b);
  const range = largest - Math.min(r, g, b);
  const lightness = largest - range / 2;
  if (!range) return { h: 0, s: 0, l: Math.round(lightness * 100) };

  const saturation = range / (1 - Math.abs(2 * lightness - 1));
  const sixth = largest === r ? (g - b) / range : largest === g ? (b - r) / range + 2 : (r - g) / range + 4;
  const hue = 60 * sixth + (sixth < 0 ? 360 : 0);
  return { h: Math.round(hue), s: Math.round(saturation * 100), l: Math.round(lightness * 100) };
}

export function hslToRGB({ h, s, l }: HSL): RGB {
  const lightness = l / 100;
  const swing = (s / 100) * Math.min(lightness, 1 - lightness);
  function part(offset: number) {
    const twelfth = (offset + h / 30) % 12;
    return Math.round(255 * (lightness - swing * Math.max(-1, Math.min(twelfth - 3, 9 - twelfth, 1))));
  }
  return { r: part(0), g: part(8), b: part(4) };
}

export const rgbToCSS = ({ r, g, b }: RGB): string => `rgb(${r},${g},${b})`;
