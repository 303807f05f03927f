/*
 * Renders Markdown tables in a real browser, as the size of the preview depends on layout. The
 * preview in a post draws a limited part of the cells and fades the edges where more follows,
 * while the table's own screen draws them all.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { all, inPost, openScreen, setUpBlocks } from '@/components/testing/test_blocks';
import { Table } from './Table';

// Keeps the real functions and only records their calls.
vi.mock('@/navigation/navigation', { spy: true });
setUpBlocks();

/**
 * The first row is the header, and the delimiter row goes in at index 1. So `table(2, 3)` gives
 * four lines with six cells.
 */
const table = (columns: number, rows: number, cell = (row: number, column: number) => `r${row}c${column}`) =>
  Array.from({ length: rows }, (_, row) => Array.from({ length: columns }, (_, column) => cell(row, column)))
    .toSpliced(1, 0, Array(columns).fill('-'))
    .map((cells) => `|${cells.join('|')}|`)
    .join('\n');
const cells = () => document.querySelectorAll('[role=cell], [role=columnheader]');
/**
 * A fade without width or height does not count as shown.
 */
const fades = () =>
  ['right', 'lower'].filter((edge) =>
    all(`table-${edge}-fade`).some((fade) => fade.clientWidth > 0 && fade.clientHeight > 0),
  );

// Each row ends with the number of cells drawn and the faded edges. The long table has 20 cells
// and draws 8, four rows of two.
test.each([
  ['small', table(2, 3), 6, []],
  ['long', table(2, 10), 8, ['lower']],
  ['high', table(2, 2, () => 'word '.repeat(60)), 4, ['lower']],
  ['wider than its post', table(4, 2), 8, ['right']],
  ['of 2,000 columns', table(2000, 5, () => ''), 16, ['right', 'lower']],
])('the preview of a table that is %s', async (_, text, count, edges) => {
  const { container } = await render(inPost(text));
  expect([cells().length, fades()]).toEqual([count, edges]);
  expect(container.offsetHeight).toBeLessThan(340);
  expect(page.getByRole('button').element().getBoundingClientRect().right).toBeLessThanOrEqual(
    container.offsetLeft + 320,
  );
});

test('the screen has all cells and knows whom they mention, though the post has gone', async () => {
  const post = await render(inPost(table(10, 10).replace('r9c9', '@ann')));
  expect(await openScreen(post, Table)).toBe('Table');
  // Index 99 is the last of the 100 cells, `r9c9`, where the mention was put.
  expect([cells().length, cells()[99]?.textContent]).toEqual([100, '@Ann Archer']);
  const { scrollWidth, clientWidth } = page.getByRole('table').element();
  expect(scrollWidth).toBeGreaterThan(Math.max(768, clientWidth));
});
