import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { setCurrentUserId } from '@/database/operator/system_values';
import { openTestOperator, settle } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { noteServerTime } from '@/state/server_clock';
import { observeShowToS } from './terms';

const SERVER = 'https://chat.example.com';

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
  await configure(settings);
  const seen = watch();
  await settle();
  expect(seen).toEqual([false]); // the user isn't stored yet

  await accept(accepted, daysAgo(days));
  expect(seen.at(-1)).toBe(isDue);
});

test('a device whose clock is a year ahead takes the server’s time, once that is known', async () => {
  await configure({ CustomTermsOfServiceReAcceptancePeriod: '30' });
  await accept('new', daysAgo(365));
  const seen = watch();
  await settle();
  noteServerTime(SERVER, daysAgo(365), { askedAt: Date.now() });
  expect(seen).toEqual([true, false]);
});

async function configure(settings: object) {
  const config = { EnableCustomTermsOfService: 'true', CustomTermsOfServiceId: 'new', ...settings };
  const configs = Object.entries(config).map(([id, value]) => ({ id, value }));
  await server.operator.handleConfigs({ configs, prepareRecordsOnly: false });
}

function watch(): readonly boolean[] {
  const seen: boolean[] = [];
  const subscription = observeShowToS(server.database, SERVER).subscribe((due) => seen.push(due));
  onTestFinished(() => subscription.unsubscribe());
  return seen;
}

async function accept(terms_of_service_id: string, terms_of_service_create_at: number) {
  const me = apiUser('me', { terms_of_service_id, terms_of_service_create_at });
  await server.operator.handleUsers({ users: [me], prepareRecordsOnly: false });
  await settle();
}
