/*
 * Checks the preview and the full layout of a table side by side.
 */
import { expect, test } from 'vitest';
import { getFullLayout, getPreviewLayout } from './table_layout';

const WINDOWS = {
  phone: { width: 390, height: 844 },
  'turned phone': { width: 844, height: 390 },
  tablet: { width: 768, height: 1024 },
};

// For 10 columns on a phone, 390 / 96 leaves 4 in the preview, so 4 * 96 = 384. The full view
// takes the larger of 4 * 192 = 768 and 10 * 80 = 800.
test.each([
  [1, 'phone', 192, 192],
  [2, 'phone', 'stretched', 384],
  [3, 'phone', 'stretched', 'stretched'],
  [3, 'tablet', 288, 576],
  [4, 'phone', 384, 'stretched'],
  [4, 'turned phone', 'stretched', 'stretched'],
  [6, 'tablet', 576, 1152],
  [10, 'phone', 384, 800],
  [100, 'phone', 384, 8000],
] as const)('%d columns on a %s: the preview is %s, the full view %s', (columns, device, preview, full) => {
  const widths = [getPreviewLayout, getFullLayout]
    .map((getLayout) => getLayout(columns, WINDOWS[device], { isTablet: device === 'tablet' }))
    .map(({ renderAsFlex, width }) => (renderAsFlex ? 'stretched' : width));
  expect(widths).toEqual([preview, full]);
});
