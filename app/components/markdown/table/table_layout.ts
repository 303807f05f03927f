/** Decides how many columns of a table are shown, and how wide they are. */
import type { Size } from '@/utils/file/images';

/** The width of a column in the preview. */
export const CELL_MIN_WIDTH = 96;
/** The full view has this width for each column of the preview. A single column also has it in the preview. */
export const CELL_MAX_WIDTH = 192;
/** The least width of a column in the full view, where all columns of the table share its width. */
const NARROWEST_CELL = 80;

interface TableLayout {
  /** Whether the table is as wide as its parent. Then `width` isn't used. */
  renderAsFlex: boolean;
  width: number;
}

/** Also limits the number of rows. */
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
