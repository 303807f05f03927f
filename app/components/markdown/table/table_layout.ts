/** How much of a table shows, and how wide. */
import type { Size } from '@/utils/file/images';

/** A column of the preview. */
export const CELL_MIN_WIDTH = 96;
/** A column of the full view, and the only column of a table anywhere. */
export const CELL_MAX_WIDTH = 192;
/** The full view is no wider than the preview's columns would be in it, unless a column would get less than this. */
const NARROWEST_CELL = 48;

interface TableLayout {
  /** It takes the width of its place, and `width` doesn't count. */
  renderAsFlex: boolean;
  width: number;
}

/** Of rows too. */
export const getMaxPreviewColumns = (window: Size) => Math.max(1, Math.floor(window.width / CELL_MIN_WIDTH));

export function getPreviewLayout(numColumns: number, window: Size, { isTablet }: { isTablet: boolean }): TableLayout {
  const columns = Math.min(numColumns, getMaxPreviewColumns(window));
  return {
    renderAsFlex: numColumns === 4 ? window.width > window.height : !isTablet && [2, 3].includes(numColumns),
    width: columns === 1 ? CELL_MAX_WIDTH : columns * CELL_MIN_WIDTH,
  };
}

export function getFullLayout(numColumns: number, window: Size, { isTablet }: { isTablet: boolean }): TableLayout {
  const columns = Math.min(numColumns, getMaxPreviewColumns(window));
  return {
    renderAsFlex: !isTablet && [3, 4].includes(numColumns),
    width: Math.max(columns * CELL_MAX_WIDTH, numColumns * NARROWEST_CELL),
  };
}
