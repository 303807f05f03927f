import { expect, test } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import { getVersionFacts } from './version_facts';

test('the versions are copied in Persian without marks that nobody sees', () => {
  const facts = getVersionFacts(getIntlShape('fa'), {
    Version: '10.5.0',
    BuildNumber: 'beta',
    SQLDriverName: 'postgres',
  });
  const copied = facts.map(({ line }) => line).join('\n');
  expect(copied).toContain('postgres');
  expect(copied).toContain('beta');
  expect(copied).not.toMatch(/[\u200e\u200f]/);
});
