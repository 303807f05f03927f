/*
 * Renders the field against a test server whose database holds one user and one channel, and
 * checks the text it shows and the options it hands on. The other screen is never opened: the
 * tests catch the props meant for it and call `handleSelect` themselves, as that screen would.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { apiChannel, apiUser } from '@/database/testing/test_records';
import * as navigation from '@/navigation/navigation';
import type { ScreenProps } from '@/navigation/screen_props';
import { AutoCompleteSelector } from './AutoCompleteSelector';

// With `spy`, the module's functions still run for real, so `goToScreen` is replaced before each
// test.
vi.mock('@/navigation/navigation', { spy: true });

let server: Awaited<ReturnType<typeof openTestServer>>;
const onSelected = vi.fn();
const options = [
  { text: 'East', value: 'e' },
  { text: 'West', value: 'w' },
];

beforeEach(async () => {
  vi.mocked(navigation.goToScreen).mockResolvedValue();
  server = await openTestServer();
  await server.operator.handleUsers({ users: [apiUser('ann')], prepareRecordsOnly: false });
  const channels = [apiChannel('quay', { display_name: 'The Quay' })];
  await server.operator.handleChannel({ channels, prepareRecordsOnly: false });
});
afterEach(async () => {
  await server.close();
  vi.clearAllMocks();
});

// "gone" has no record and "x" matches no option. An unknown id gets a substitute name within the
// list, whereas an unknown option leaves the field with its prompt.
test.each([
  ['an option', { options, selected: 'w' }, 'West'],
  ['an unknown option', { options, selected: 'x' }, 'Select an option'],
  ['people', { dataSource: 'users', selected: ['ann', 'gone'] }, 'ann, Someone'],
  ['channels', { dataSource: 'channels', selected: ['quay', 'gone'] }, 'The Quay, Unknown channel'],
])('the field names %s that it has from the beginning', async (_, props, text) => {
  const screen = await render(server.frame(<AutoCompleteSelector {...props} label="Pick" onSelected={onSelected} />));
  await expect.element(screen.getByRole('button', { name: `Pick: ${text}` })).toBeVisible();
});

test('what is picked on the other screen is named, and handed on as options', async () => {
  const field = <AutoCompleteSelector dataSource="users" isMultiselect onSelected={onSelected} placeholder="Pilots" />;
  const screen = await render(server.frame(field));
  // A double click must open the screen just once.
  await userEvent.dblClick(screen.getByRole('button', { name: 'Pilots' }));
  expect(navigation.goToScreen).toHaveBeenCalledExactlyOnceWith('IntegrationSelector', 'Pilots', {
    passProps: expect.anything(),
  });

  const props = vi.mocked(navigation.goToScreen).mock.lastCall?.[2]?.passProps as ScreenProps['IntegrationSelector'];
  // "bob" isn't in the database, so his name can only come from the picked item itself.
  props.handleSelect([apiUser('ann'), apiUser('bob')]);
  await expect.element(screen.getByRole('button', { name: 'ann, bob' })).toBeVisible();
  expect(onSelected).toHaveBeenCalledExactlyOnceWith([
    { text: 'ann', value: 'ann' },
    { text: 'bob', value: 'bob' },
  ]);
  // An empty choice gives an empty text, which brings the placeholder back.
  props.handleSelect([]);
  await expect.element(screen.getByRole('button', { name: 'Pilots' })).toBeVisible();
});
