import { afterEach, beforeEach, expect, test } from 'vitest';
import { setCurrentUserId } from '@/database/operator/system_values';
import { openTestOperator, settle } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { observeShowToS } from './terms';

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let server: Server;
beforeEach(async () => {
  server = await openTestOperator();
  await setCurrentUserId(server.operator, 'me');
});
afterEach(() => server.database.close());

const daysAgo = (days: number) => Date.now() - days * 86_400_000;

test.each([
  ['are switched off', { EnableCustomTermsOfService: 'false' }, 'old', 0, false],
  ['are others than those accepted', { CustomTermsOfServiceReAcceptancePeriod: '365' }, 'old', 1, true],
  ['were never accepted', {}, '', 0, true],
  ['were accepted for a year, and that is over', { CustomTermsOfServiceReAcceptancePeriod: '365' }, 'new', 366, true],
  ['were accepted for a year', { CustomTermsOfServiceReAcceptancePeriod: '365' }, 'new', 364, false],
  ['were accepted for ever', { CustomTermsOfServiceReAcceptancePeriod: '0' }, 'new', 4000, false],
])('terms that %s', async (_, settings, accepted, days, isDue) => {
  const { database, operator } = server;
  const config = { EnableCustomTermsOfService: 'true', CustomTermsOfServiceId: 'new', ...settings };
  const configs = Object.entries(config).map(([id, value]) => ({ id, value }));
  await operator.handleConfigs({ configs, prepareRecordsOnly: false });
  const seen: boolean[] = [];
  const subscription = observeShowToS(database).subscribe((due) => seen.push(due));
  await settle();
  expect(seen).toEqual([false]); // the user isn't stored yet

  const answer = { terms_of_service_id: accepted, terms_of_service_create_at: daysAgo(days) };
  await operator.handleUsers({ users: [apiUser('me', answer)], prepareRecordsOnly: false });
  await settle();
  expect(seen.at(-1)).toBe(isDue);
  subscription.unsubscribe();
});
