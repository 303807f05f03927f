/*
 * Pins the exact texts and numbers that the colour functions give, above all where rounding or a
 * limit decides.
 */
import { expect, test } from 'vitest';
import { blendColors, changeOpacity, hexToHue, isDark } from './color';

test.each([
  ['#3f4350', 0.56, 'rgba(63,67,80,0.56)'],
  ['#fff', 1, 'rgba(255,255,255,1)'],
  ['#ffffff80', 0.5, 'rgba(255,255,255,0.5)'],
  ['rgba(255,255,255,0.5)', 0.5, 'rgba(255,255,255,0.25)'],
  ['rgb(0,10,20)', 0.5, 'rgba(0,10,20,0.5)'],
])('%s at %s is %s', (color, opacity, shaded) => expect(changeOpacity(color, opacity)).toBe(shaded));

// Each part is rounded down: 42 and 77 at 80 % are 33.6 and 61.6, which become 33 ("21") and 61
// ("3d").
test.each([
  ['#192a4d', '#000000', 0.2, true, '#14213d'],
  ['#fff', '#000000', 0.2, true, '#cccccc'],
  ['#010203', '#000000', 0, true, '#010203'],
  ['#ffffff', '#000000', 0.5, false, 'rgba(127,127,127,1)'],
])('%s blended with %s at %s', (background, foreground, ratio, asHex, blended) =>
  expect(blendColors(background, foreground, { ratio, asHex })).toBe(blended),
);

// For "#d24b4e" the formula gives -1, which wraps to 359; for "#ff0001" it rounds to 0 and must
// not come out as 360.
test.each([
  ['#1e325c', 221],
  ['#ff0080', 330],
  ['#d24b4e', 359],
  ['#ff0001', 0],
  ['#808080', 0],
])('the hue of %s is %i', (color, hue) => expect(hexToHue(color)).toBe(hue));

// The weights add up to 1000, so a grey counts as its own value, and 128 is the first that isn't
// dark.
test.each([
  ['#808080', false],
  ['#7f7f7f', true],
])('%s is dark: %s', (color, dark) => expect(isDark(color)).toBe(dark));
