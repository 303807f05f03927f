/*
 * Renders posts with formulas in a browser and checks what is typeset, what is refused and what
 * stays as typed. Most tests compare the sources of the typeset formulas with the ones expected,
 * then look in the post's text for the rest. The cases range from plain errors and edits to input
 * that is costly to lay out.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { typesetter } from '@/components/markdown/latex/typesetter';
import { all, fence, inPost, openScreen, setUpBlocks } from '@/components/testing/test_blocks';
import { Latex } from './Latex';

vi.mock('@/navigation/navigation', { spy: true });
setUpBlocks();

/**
 * `String.raw` leaves backslashes alone, so the LaTeX can be written as a user would type it.
 */
const { raw } = String;
/**
 * Each typeset formula carries its source in an `annotation` element, so this lists in page order
 * what was really typeset.
 */
const typeset = () => Array.from(document.querySelectorAll('annotation'), (source) => source.textContent);

test('a block shows two lines and its screen all; one that fails leaves the others', async () => {
  const post = await render(inPost(fence('latex', raw`a^2 \\ \nosuch \\ \frac{1}{c}`)));
  await expect.poll(typeset).toEqual(['a^2']);
  // The block has three lines. The post shows the first, an error for the second, and counts the
  // third as "+1 more line".
  expect(post.container.textContent).toMatch(/Render error: Undefined control sequence: \\nosuch\+1 more lineLaTeX$/);
  expect(await openScreen(post, Latex)).toBe('LaTeX Code');
  expect(typeset()).toEqual(['a^2', raw`\frac{1}{c}`]);
});

test('one in a text keeps to three quarters of the window, and follows an edit', async () => {
  const post = await render(inPost(`$${'x'.repeat(200)}$`));
  await expect.poll(typeset).toHaveLength(1);
  // Three quarters of 390 is 292.5, and a precision of 0 allows a difference of just under 0.5.
  expect(all('formula')[0]?.getBoundingClientRect().width).toBeCloseTo(390 * 0.75, 0);
  // `y^` lacks its exponent and fails, while `z` in the same text is still typeset.
  await post.rerender(inPost('$y^$ $z$'));
  expect([post.container.textContent?.split(':')[0], typeset()]).toEqual(['Latex render error', ['z']]);
});

// These define macros, reach an internal command, or ask for 999 column pairs, the last two by
// hiding the environment's name or `\begin` itself.
test.each([
  raw`\def\a{xx}\a\a`,
  raw`\tag{xx}\df@tag`,
  raw`\begin{alignat}{999}a\end{alignat}`,
  raw`\begin{align\TextOrMath{at}{at}}{999}a\end{alignat}`,
  raw`\let\b\begin \b{alignat}{999}a\end{alignat}`,
])('%s could hold the page, and is refused', async (math) => {
  const post = await render(inPost(fence('latex', raw`\begin{alignat}{1}a\end{alignat} \\ ${math}`)));
  await expect.element(post.getByText(/isn’t allowed here/)).toBeVisible();
  // The first line uses `alignat` with 1 and is typeset, so the environment alone isn't refused.
  expect(typeset()).toHaveLength(1);
});

test('a formula that is nested so deeply that the browser would give up is refused', async () => {
  const post = await render(inPost(`$${raw`\sqrt{`.repeat(40)}x${'}'.repeat(40)}$`));
  await expect.element(post.getByText(/nested too deeply/)).toBeVisible();
});

test('of a flood of formulas the later ones stay as they were written', async () => {
  // After 200 formulas the limit is used up, for the inline `$b$` and for the separate block
  // alike.
  const post = await render(inPost(`${'$a$ '.repeat(200)}$b$\n${fence('latex', 'c')}`));
  await expect.poll(typeset).toHaveLength(200);
  expect(post.container.textContent).toMatch(/\$b\$1\. cLaTeX$/);
});

const wave = raw`\frac{\partial^2u}{\partial t^2}=c^2(\frac{\partial^2u}{\partial x^2}+\frac{\partial^2u}{\partial y^2}+\frac{d^2u}{dz^2})`;
/**
 * Repeats one row: 12 cells by 12 rows make the matrix of 144 below.
 */
const matrix = (row: string, rows = 1) => raw`\begin{matrix}${Array(rows).fill(row).join(raw`\\`)}\end{matrix}`;

// The number is how many formulas must be typeset; 0 means that the source is shown instead.
test.each([
  ['many equations', `$${wave}$ `.repeat(23), 23],
  ['a long sum', `$${`${wave}+`.repeat(20)}0$`, 1],
  ['a big matrix beside other things', fence('latex', `A=${matrix(`1${'&1'.repeat(11)}`, 12)}`), 1],
  ['a matrix with hundreds of columns', `$${matrix('&'.repeat(250))}$`, 0],
  ['a matrix with thousands of columns', `$${matrix('&'.repeat(2900))}$`, 0],
  ['hundreds of accents', `$${'ḉ='.repeat(400)}$`, 0],
  ['hundreds of integrals', `$${'∯='.repeat(400)}$`, 0],
  ['a line with thousands of parts', fence('latex', 'x_1^2+'.repeat(400)), 0],
])('%s: a formula shows as typed only if it would hold up the page', async (_, message, count) => {
  const post = await render(inPost(message));
  // Without this wait an expected count of 0 would be met before the typesetter had loaded.
  await expect.poll(() => typesetter.value).toBeDefined();
  await expect.poll(typeset).toHaveLength(count);
  // Strips the fence or the dollar signs, which aren't part of the text shown.
  if (!count) expect(post.container.textContent).toContain(message.replace(/^```latex\n|\n```$|^\$|\$$/g, ''));
});

test('a post with unsafe links has neither formulas nor pictures', async () => {
  // The picture's size is given, so its absence can't come from missing metadata.
  const props = { isUnsafeLinksPost: true, imagesMetadata: { '/a.png': { width: 60, height: 60 } } };
  const post = await render(inPost(`$x$ ![](/a.png)\n${fence('latex', 'y')}`, { props }));
  expect([all('formula'), all('code-line').length, post.container.querySelector('img')]).toEqual([[], 1, null]);
});
