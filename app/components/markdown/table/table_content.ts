import type { ReactNode } from 'react';

/** A table whose cells are created on demand, because a message may contain tens of thousands of them. */
export interface TableContent {
  /** On which side the first column stands. */
  direction?: 'ltr' | 'rtl';
  numColumns: number;
  /** The number of rows, including the header. */
  numRows: number;
  /** Returns the first `count` cells of a row. */
  getCells: (row: number, count: number) => TableCell[];
}

export interface TableCell {
  /** "center" or "right". Anything else aligns the cell at its start. */
  align?: string;
  /** Must be drawn inside a `Text`. */
  content: ReactNode;
}
