import { expect, test } from 'vitest';
import { getHighlightLanguageFromNameOrAlias, getHighlightLanguageName } from './code_languages';

test.each([
  ['JS', 'javascript', 'JavaScript'],
  ['Go', 'go', 'Go'],
  ['c', 'cpp', 'C/C++'],
  ['c#', 'cs', 'C#'],
  ['html', '', ''],
  ['', '', ''],
  ['constructor', '', ''],
])('the fence "%s" names the language "%s", called "%s"', (written, key, name) => {
  expect([getHighlightLanguageFromNameOrAlias(written), getHighlightLanguageName(written)]).toEqual([key, name]);
});
