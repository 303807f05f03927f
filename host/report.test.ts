import { expect, test, vi } from 'vitest';
import { report } from './report';

test('nobody can fill the disk by way of the log, and a full one doesn’t end the host', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  for (let count = 0; count < 1000; count++) report(`Asked as "${count}${'a'.repeat(10_000)}"`, 'strange');
  expect(log.mock.calls.join('\n').length).toBeLessThan(20_000);
  for (const output of [process.stdout, process.stderr]) output.emit('error', new Error('ENOSPC'));
});
