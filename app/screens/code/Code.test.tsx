import { resetManagedConfig } from '@platform/device/managed_config';
import { Clipboard } from '@platform/media/clipboard';
import { Navigation } from '@platform/navigation/navigation';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { loadLanguage } from '@/components/markdown/code/Highlighted';
import { all, asScreen, fence, inPost, openScreen, setUpBlocks } from '@/components/testing/test_blocks';
import { Preferences } from '@/constants';
import * as navigation from '@/navigation/navigation';
import { CODE_LANGUAGES } from '@/utils/markdown/code_languages';
import { Code } from './Code';

vi.mock('@/navigation/navigation', { spy: true });
setUpBlocks();
afterEach(() => {
  localStorage.clear();
  resetManagedConfig();
});

const statements = (count: number) => Array.from({ length: count }, (_, at) => `let a${at};`);
const shown = () => all('code-line').map((line) => line.textContent);
const colorOfLet = () =>
  page
    .getByText('let', { exact: true })
    .elements()
    .map((word) => getComputedStyle(word).color)[0];

test('four lines stand in their places before they get their colours, and a press opens all of them', async () => {
  const post = await render(inPost(fence('JS', ...statements(14)), { props: {}, theme: Preferences.THEMES.onyx }));
  const { offsetHeight } = post.container;
  expect(colorOfLet()).toBeUndefined();
  expect(post.container.textContent).toBe('1. let a0;2. let a1;3. let a2;4. let a3;+10 more linesJavaScript');
  await expect.poll(colorOfLet).toBe('rgb(249, 38, 114)');
  expect([post.container.offsetHeight, shown()[3]]).toEqual([offsetHeight, '4. let a3;']);

  expect(await openScreen(post, Code)).toBe('JavaScript Code');
  expect([shown().length, shown()[8], shown()[13]]).toEqual([14, '9.  let a8;', '14. let a13;']);
});

test('an unknown language and a very long line stay plain', async () => {
  const post = await render(inPost(fence('js', ...statements(4), 'x'.repeat(301))));
  await expect.poll(colorOfLet).toBeDefined();
  await openScreen(post, Code);
  expect(colorOfLet()).toBeUndefined();
  await post.rerender(inPost(fence('constructor', ...statements(4))));
  expect(post.getByRole('button', { name: 'Code', exact: true }).element().textContent).toMatch(/let a3;$/);
  expect(colorOfLet()).toBeUndefined();
});

test.each([
  ['xml', 'invites guessing without end', ['<script>'.repeat(12)]],
  ['javascript', 'overflows the highlighter', Array(53).fill('`${'.repeat(100))],
  ['css', 'loses a line break in the highlighter', ['a[', 'b']],
])('%s that %s shows whole', async (language, _, lines) => {
  await Promise.all(['xml', 'javascript', 'handlebars'].map(loadLanguage));
  await render(inPost(fence(language, 'let <a b="c">')));
  await expect.poll(() => all('code-line')[0]?.children.length).toBeGreaterThan(1);
  await render(asScreen(<Code componentId="Code" code={lines.join('\n')} language={language} />));
  expect(
    shown()
      .slice(1)
      .map((line) => line.replace(/^\d+\. +/, '')),
  ).toEqual(lines);
  // If a language had been guessed for the content, more than the first tag would be coloured.
  expect(all('code-line')[1]?.children.length).toBeLessThan(5);
});

test('every language has a grammar that loads', () =>
  Promise.all(Object.keys(CODE_LANGUAGES).flatMap((key) => (key === 'text' ? [] : loadLanguage(key)))));

test.each([
  ['works', 1, ['CODE_COPIED']],
  ['is refused', 1, ['COPY_FAILED']],
  ['is forbidden', 0, ['COPY_FAILED']],
])('the screen says "copied" only when it was: copying %s', async (outcome, tries, bars) => {
  const isForbidden = outcome === 'is forbidden';
  localStorage.setItem('managed configuration', JSON.stringify({ copyAndPasteProtection: String(isForbidden) }));
  resetManagedConfig();
  const copy = vi.spyOn(Clipboard, 'setString');
  copy.mockImplementation(() => (outcome === 'works' ? Promise.resolve() : Promise.reject(new Error('Refused'))));
  const on = vi.spyOn(Navigation, 'on');
  await render(asScreen(<Code componentId="Code" code={'a\nb'} language="" />));
  expect(vi.mocked(navigation.setButtons).mock.lastCall?.[1]?.rightButtons).toHaveLength(isForbidden ? 0 : 1);
  on.mock.lastCall?.[1]({ componentId: 'Code', buttonId: 'copy-code' } as never);
  await new Promise((resolve) => setTimeout(resolve));
  expect(copy.mock.calls).toEqual(Array(tries).fill(['a\nb']));
  expect(vi.mocked(navigation.showOverlay).mock.calls).toEqual(
    bars.map((barType) => ['SnackBar', { passProps: { barType, sourceScreen: 'Code' } }]),
  );
  expect(all('code-line').map((line) => getComputedStyle(line).userSelect !== 'text')).toEqual([
    isForbidden,
    isForbidden,
  ]);
});
