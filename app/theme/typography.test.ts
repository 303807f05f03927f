/*
 * Checks the fonts, size, line height and weight of text styles, with and without an explicit
 * weight.
 */
import { expect, test } from 'vitest';
import { typography } from './typography';

// Heading 100 has no `--heading-font`, since a title must be larger than 100. Extra properties
// such as `letterSpacing` aren't compared.
test.each([
  [typography('Body', 100), 'OpenSans, System', 14, 20, '400'],
  [typography('Heading', 100), 'OpenSans-SemiBold, System', 14, 20, '600'],
  [typography('Heading', 200), 'var(--heading-font), OpenSans-SemiBold, System', 16, 24, '600'],
  [typography('Heading', 400, 'Regular'), 'var(--heading-font), OpenSans, System', 20, 28, '400'],
  [typography('Body', 1000), 'OpenSans, System', 40, 48, '400'],
])('text styles: %o', (style, fontFamily, fontSize, lineHeight, fontWeight) =>
  expect(style).toMatchObject({ fontFamily, fontSize, lineHeight, fontWeight }),
);
