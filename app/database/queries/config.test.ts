/*
 * Stores settings as the server would send them and checks what the configuration queries make of
 * them. `store` writes the rows, then a test reads the first value of a stream, or subscribes to
 * see which changes get through. The tables concentrate on edges: missing or odd values, and
 * versions just below and at a threshold.
 */
import { firstValueFrom } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import { openTestOperator, settle } from '@/database/testing/test_database';
import * as config from './config';

vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  ({ database, operator } = await openTestOperator());
});

const store = (settings: Record<string, string>) =>
  operator.handleConfigs({
    configs: Object.entries(settings).map(([id, value]) => ({ id, value })),
    prepareRecordsOnly: false,
  });

// Entries aren't trimmed, so " denim" after the comma names no theme. A list without any entry
// allows every theme, whereas an unknown name such as `none` allows none.
test.each([
  ['onyx,denim', ['denim', 'onyx']],
  ['onyx, denim', ['onyx']],
  [',', ['denim', 'sapphire', 'quartz', 'indigo', 'onyx']],
  ['', ['denim', 'sapphire', 'quartz', 'indigo', 'onyx']],
  ['none', []],
])('AllowedThemes "%s" offers %j', async (AllowedThemes, expected) => {
  await store({ AllowedThemes });
  expect(await firstValueFrom(config.observeAllowedThemesKeys(database))).toEqual(expected);
});

// Only the exact text "true" is on, so "TRUE" is off. As a number, "0" gives way to the default of
// 5, and "12px" is read up to its first letter as 12.
test.each([
  [undefined, true, 5],
  ['', true, 5],
  ['true', true, 5],
  ['TRUE', false, 5],
  ['0', false, 5],
  ['12px', false, 12],
])('%j reads as %j and, with a default of 5, as %j', async (value, isOn, number) => {
  if (value !== undefined) await store({ Setting: value });
  expect(await firstValueFrom(config.observeConfigBooleanValue(database, 'Setting', { defaultValue: true }))).toBe(
    isOn,
  );
  expect(await firstValueFrom(config.observeConfigIntValue(database, 'Setting', 5))).toBe(number);
});

// The limits compare numbers part by part: 5.99.9 is still below 6, and 9.0.9 below 9.1.0.
test.each([
  ['', 5, false, false],
  ['5.36.0', 5, false, false],
  ['5.99.9', 5, true, false],
  ['6.0.0', 10, true, false],
  ['9.0.9', 10, true, false],
  ['9.1.0', 10, true, true],
])('server %j: %d files, status expiry %j, group like direct messages %j', async (Version, ...expected) => {
  await store({ Version });
  const streams = [
    config.observeMaxFileCount(database),
    config.observeIsCustomStatusExpirySupported(database),
    config.observeHasGMasDMFeature(database),
  ];
  expect(await Promise.all(streams.map((stream) => firstValueFrom<number | boolean>(stream)))).toEqual(expected);
});

test('what depends on a setting follows it', async () => {
  const uploads: boolean[] = [];
  const settings: object[] = [];
  config.observeCanUploadFiles(database).subscribe((value) => uploads.push(value));
  config.observeConfig(database).subscribe((value) => settings.push(value));
  // Lets the initial values arrive before the first write, so that they are counted.
  await settle();
  for (const value of ['true', 'false']) {
    await store({ EnableMobileFileUpload: value });
    await settle();
  }
  // Storing "true" leaves the result at its default of true, so `uploads` gets no second entry,
  // while the whole configuration emits for each write.
  expect(uploads).toEqual([true, false]);
  expect(settings).toEqual([{}, { EnableMobileFileUpload: 'true' }, { EnableMobileFileUpload: 'false' }]);
});

test('the security settings are read alone', async () => {
  await store({ SiteName: 'Ours', MobileEnableBiometrics: 'true', Version: '9.11.0' });
  expect(await config.getSecurityConfig(database)).toEqual({ SiteName: 'Ours', MobileEnableBiometrics: 'true' });
});
