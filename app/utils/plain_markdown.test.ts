import { expect, test } from 'vitest';
import { toPieces, toSingleLine } from './plain_markdown';

test.each([
  ['Plain snake_case text, 2 * 3 * 4', 'Plain snake_case text, 2 * 3 * 4'],
  ['# Work **tonight**, _not_ ~~today~~ with `npm`', 'Work tonight, not today with npm'],
  ['See [the plan](https://a.example/b_c_d "Plan") or https://b.example.', 'See the plan or https://b.example.'],
  [
    'Before\n\n- one\n2. two\n> said\n| a | b |\n```js\nlet a;\n\n```\nafter ![picture](https://a.example/p.png)',
    'Before after',
  ],
])('on one line %j reads %j', (markdown, line) => expect(toSingleLine(markdown)).toBe(line));

test('in full a text keeps its lines, and its links lead somewhere', () => {
  expect(toPieces('- **one**\n- **[two](https://a.example/__x__)**\n```\ncode\n```')).toEqual([
    { text: '- one\n- ' },
    { text: 'two', url: 'https://a.example/__x__' },
    { text: '\ncode\n' },
  ]);
});
