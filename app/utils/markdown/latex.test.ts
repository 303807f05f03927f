import { expect, test } from 'vitest';
import { splitLatexCodeInLines, weightOf } from './latex';

const { raw } = String;

test.each([
  [raw`a \\ b\\c`, ['a', 'b', 'c']],
  [raw`a \\`, ['a', '']],
  [raw`\begin{x} a \\ b \end{x} \\ c`, [raw`\begin{x} a \\ b \end{x}`, 'c']],
  [raw`\begin{x} a \\\end{x} \\ c`, [raw`\begin{x} a \\\end{x}`, 'c']],
  [raw`{a \\ b} \\ c`, [raw`{a \\ b}`, 'c']],
  [raw`\{a \\ b`, [raw`\{a`, 'b']],
  [raw`a \\ {b \\ c \\ d`, ['a', raw`{b \\ c \\ d`]],
  [raw`}a{ \\ b`, ['}a{', 'b']],
])('%s has the lines %j', (source, lines) => expect(splitLatexCodeInLines(source)).toEqual(lines));

test('a prime weighs as much as any other exponent', () => expect(weightOf("f'(x)")).toBe(weightOf('f^1(x)')));
