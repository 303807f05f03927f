import { expect, test } from 'vitest';
import { commandRemover, followCommand, isCommandRunning, runCommand } from './running_commands';

const draft = { serverUrl: 'https://harbour.example', channelId: 'c1', rootId: '' };

test.each([
  ['typed behind it', ['/echo a', '/echo a b'], ' b'],
  ['typed behind a repeated letter', ['/echo aa', '/echo aaa', '/echo aaab'], 'ab'],
  ['put in front of it', ['/echo a', 'Came back\n/echo a'], 'Came back\n'],
  ['typed behind it after a change in its middle', ['/echo old ship', '/echo ship', '/echo ship ahoy'], ' ahoy'],
  ['typed in place of it', ['/echo a', 'H', 'Hello'], 'Hello'],
  ['typed after it was deleted', ['/echo a', '', 'H', 'Hello'], 'Hello'],
  ['typed in place of its end and what followed', ['/echo a', '/echo a b', '/echo c'], 'c'],
])('what was %s stays when the command goes', async (_, texts, left) => {
  const shown = texts.at(-1) ?? '';
  await runCommand(draft, texts[0] ?? '', async () => {
    for (const text of texts) followCommand(draft, text);
    expect(isCommandRunning(draft)).toBe(true);
    expect(commandRemover(draft)(shown)).toBe(left);
  });
  expect([isCommandRunning(draft), commandRemover(draft)(shown)]).toEqual([false, shown]);
});
