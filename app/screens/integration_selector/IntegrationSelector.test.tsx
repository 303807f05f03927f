import { navigationView } from '@platform/navigation/navigation';
import type { ComponentProps } from 'react';
import { View } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { apiChannel, apiUser } from '@/database/testing/test_records';
import * as navigation from '@/navigation/navigation';
import type { ApiChannel } from '@/types/channel';
import { IntegrationSelector } from './IntegrationSelector';
import { keyOf } from './selected_items';

vi.mock('@/navigation/navigation', { spy: true });

let server: Awaited<ReturnType<typeof openTestServer>>;
const handleSelect = vi.fn();

beforeEach(async () => {
  vi.mocked(navigation.popTopScreen).mockResolvedValue();
  vi.mocked(navigation.setButtons).mockReturnValue();
  server = await openTestServer();
  await setCurrentTeamId(server.operator, 't1');
});
afterEach(async () => {
  await server.close();
  vi.clearAllMocks();
});

async function open(props: Partial<ComponentProps<typeof IntegrationSelector>>) {
  const screen = await render(
    server.frame(
      <View style={{ height: 800 }}>
        <IntegrationSelector {...props} componentId="selector" handleSelect={handleSelect} />
      </View>,
    ),
  );
  const rows = () => screen.container.querySelectorAll('[data-testid^="integration_selector.custom_list.item."]');
  return { screen, search: screen.getByRole('searchbox'), shown: () => [...rows()].map((row) => row.textContent) };
}

const options = ['General', 'genuine', 'Other'].map((text) => ({ text, value: text.toLowerCase() }));

test('several options are picked, given up again, and handed back at the end', async () => {
  const { screen, search, shown } = await open({ isMultiselect: true, options, selected: ['other', 'gone'] });
  const row = (name: string) => screen.getByRole('checkbox', { name });
  await expect.element(row('Other')).toBeChecked();
  await search.fill('gEn');
  await expect.poll(() => shown().length).toBe(2);
  await userEvent.click(row('genuine'));
  await userEvent.click(row('General'));
  await userEvent.click(screen.getByRole('button', { name: 'Remove: genuine' }));
  await expect.element(row('genuine')).not.toBeChecked();

  const { rightButtons } = vi.mocked(navigation.setButtons).mock.lastCall?.[1] ?? {};
  expect(rightButtons?.[0]).toMatchObject({ text: 'Done', enabled: true });
  navigationView.pressButton('selector', rightButtons?.[0]?.id ?? '');
  expect(handleSelect).toHaveBeenCalledExactlyOnceWith([options[2], options[0]]);
  expect(navigation.popTopScreen).toHaveBeenCalledOnce();
});

test('options come back in the order in which they were chosen, whatever their values are', async () => {
  const values = ['10', 'constructor', '2'];
  const { screen } = await open({ isMultiselect: true, options: values.map((value) => ({ text: value, value })) });
  for (const name of values) await userEvent.click(screen.getByRole('checkbox', { name, exact: true }));
  navigationView.pressButton('selector', 'submit-integration-selector-multiselect');
  expect(handleSelect.mock.lastCall?.[0].map(keyOf)).toEqual(values);
});

test('a lookup gives the options, and more for a term', async () => {
  const more = { text: 'Gentle', value: 'gentle' };
  const getDynamicOptions = vi.fn(async (term = '') => (term ? [options[0] ?? more, more] : options));
  const { search, shown } = await open({ dataSource: 'dynamic', getDynamicOptions });
  await expect.poll(shown).toEqual(['General', 'genuine', 'Other']);
  await search.fill('Gen');
  await expect.poll(shown).toEqual(['General', 'genuine', 'Gentle']);
  expect(getDynamicOptions.mock.calls).toEqual([[''], ['gen']]);
});

test('channels come page by page, or by a search', async () => {
  const [quay, pier] = [apiChannel('quay'), apiChannel('pier', { purpose: 'Ropes' })];
  server.client.getChannels = vi.fn(async (_, { page = 0 } = {}) => (page ? [] : [quay]));
  server.client.autocompleteChannelsForSearch = vi.fn(async () => [pier]);
  const { screen, search, shown } = await open({ dataSource: 'channels', teamId: 't2' });
  await expect.element(screen.getByRole('button', { name: 'quay' })).toBeVisible();
  expect(server.client.getChannels).toHaveBeenCalledWith('t2', expect.anything());
  await search.fill('p');
  await expect.element(screen.getByRole('button', { name: 'pier Ropes' })).toBeVisible();
  expect(shown()).toHaveLength(1);
  await userEvent.click(screen.getByRole('button', { name: 'pier Ropes' }));
  expect(handleSelect).toHaveBeenCalledExactlyOnceWith(pier);
});

test.each(['channels', 'users'])(
  'after a failure the list of %s says so and can be loaded again',
  async (dataSource) => {
    const failingOnce = <T,>(...answers: T[][]) => {
      const request = vi.fn(async (): Promise<T[]> => []).mockRejectedValueOnce(new Error('no'));
      for (const answer of answers) request.mockResolvedValueOnce(answer);
      return request;
    };
    server.client.getChannels = failingOnce([apiChannel('quay')]);
    server.client.getProfiles = failingOnce([apiUser('quay')]);
    server.client.autocompleteChannelsForSearch = failingOnce([apiChannel('quarry')]);
    server.client.searchUsers = failingOnce([apiUser('quarry')]);
    const { screen, search } = await open({ dataSource });
    const retry = screen.getByRole('button', { name: 'Retry' });
    await userEvent.click(retry);
    await expect.element(screen.getByText('quay')).toBeVisible();
    await expect.element(retry).not.toBeInTheDocument();
    await search.fill('quarr');
    await expect.element(retry).toBeVisible();
    await expect.element(screen.getByText('quay')).not.toBeInTheDocument();
    await userEvent.click(retry);
    await expect.element(screen.getByText('quarry')).toBeVisible();
  },
);

test('no more people are picked than fit into a group message', async () => {
  const people = Array.from({ length: 8 }, (_, index) => apiUser(`u${index}`));
  server.client.getProfiles = vi.fn(async ({ page } = {}) => (page ? [] : people));
  const { screen } = await open({ dataSource: 'users', isMultiselect: true });
  for (const { id } of people) await userEvent.click(screen.getByRole('checkbox', { name: id }));
  expect(screen.getByRole('checkbox', { checked: true }).all()).toHaveLength(7);
});

test('people whom the field holds stay in it, from the store, from the server, or by their id alone', async () => {
  await server.operator.handleUsers({ users: [apiUser('me'), apiUser('bob')], prepareRecordsOnly: false });
  server.client.getProfiles = vi.fn(async () => []);
  server.client.getProfilesByIds = vi.fn(async () => [apiUser('cleo')]);
  const { screen } = await open({ dataSource: 'users', isMultiselect: true, selected: ['cleo', 'gone', 'bob'] });
  for (const name of ['cleo', 'Someone', 'bob']) {
    await expect.element(screen.getByRole('button', { name: `Remove: ${name}` })).toBeVisible();
  }
  navigationView.pressButton('selector', 'submit-integration-selector-multiselect');
  expect(handleSelect.mock.lastCall?.[0].map(keyOf)).toEqual(['cleo', 'gone', 'bob']);
});

test('channels found for an older term don’t replace those of the newer one', async () => {
  let answerOlder: ((found: ApiChannel[]) => void) | undefined;
  const older = new Promise<ApiChannel[]>((resolve) => (answerOlder = resolve));
  const searchChannels = vi.fn(async (_: string, term: string) => (term === 'p' ? older : [apiChannel(term)]));
  server.client.getChannels = vi.fn(async () => []);
  server.client.autocompleteChannelsForSearch = searchChannels;
  const { screen, search } = await open({ dataSource: 'channels' });
  await search.fill('p');
  await expect.poll(() => searchChannels).toHaveBeenCalled();
  await search.fill('pier');
  await expect.element(screen.getByRole('button', { name: 'pier' })).toBeVisible();
  answerOlder?.([apiChannel('pond')]);
  await userEvent.click(search);
  await expect.element(screen.getByRole('button', { name: 'pier' })).toBeVisible();
});
