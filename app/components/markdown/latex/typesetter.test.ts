import { expect, onTestFinished, test, vi } from 'vitest';
import { observeMarkdownScope } from '@/components/markdown/observe_scope';
import { openTestOperator, settle } from '@/database/testing/test_database';
import { typesetter } from './typesetter';

test('a text with a formula waits for the typesetter, but no longer than a second; others never load it', async () => {
  const { database, operator } = await openTestOperator();
  const configs = [{ id: 'EnableLatex', value: 'true' }];
  await operator.handleConfigs({ configs, configsToDelete: [], prepareRecordsOnly: false });
  const load = vi.spyOn(typesetter, 'load').mockReturnValue(new Promise(() => {}));
  const listed: string[] = [];
  const list = (text: string) => observeMarkdownScope(database, [text]).subscribe(() => listed.push(text));
  vi.useFakeTimers({ toFake: ['setInterval'] });
  onTestFinished(() => void vi.useRealTimers());

  list('latex for $5');
  await expect.poll(() => listed).toHaveLength(1);
  expect(load).not.toHaveBeenCalled();

  list('```latex\nx\n```');
  await settle();
  expect([listed.length, load.mock.calls.length]).toEqual([1, 1]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(listed).toHaveLength(2);
});
