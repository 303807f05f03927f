import type { ReactNode } from 'react';

/** A table whose cells are built when they are asked for: a stranger's may have tens of thousands. */
export interface TableContent {
  numColumns: number;
  /** The header is the first. */
  numRows: number;
  /** The first `count` cells of a row. */
  getCells: (row: number, count: number) => TableCell[];
}

export interface TableCell {
  /** "center", "right", or anything else for the start. */
  align?: string;
  /** What stands in a text. */
  content: ReactNode;
}
