/*
 * Runs Markdown samples through `toSingleLine` and compares the one line that is left.
 */
import { expect, test } from 'vitest';
import { toSingleLine } from './plain_markdown';

// Underscores inside words and addresses must survive. Blocks vanish with their content, so only
// "Before" and "after" remain of the last sample.
test.each([
  ['Plain snake_case text, 2 * 3 * 4', 'Plain snake_case text, 2 * 3 * 4'],
  ['# Work **tonight**, _not_ ~~today~~ with `npm`', 'Work tonight, not today with npm'],
  ['See [the plan](https://a.example/b_c_d "Plan") or https://b.example.', 'See the plan or https://b.example.'],
  ['**[two](https://a.example)** https://a.example/__x__/y', 'two https://a.example/__x__/y'],
  [
    'Before\n\n- one\n2. two\n> said\n| a | b |\n```js\nlet a;\n\n```\nafter ![picture](https://a.example/p.png)',
    'Before after',
  ],
])('on one line %j reads %j', (markdown, line) => expect(toSingleLine(markdown)).toBe(line));
