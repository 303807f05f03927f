import { NavigationRoot } from '@platform/navigation/NavigationRoot';
import { Navigation } from '@platform/navigation/navigation';
import { registerComponent } from '@platform/navigation/screen_registry';
import type { ComponentProps } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import * as switching from '@/actions/remote/channel_switch';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { Screens } from '@/constants';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { apiChannel, apiMember, apiUser } from '@/database/testing/test_records';
import { PRESS_PAUSE_MS } from '@/hooks/double_tap';
import { dismissAllModals, showModal } from '@/navigation/navigation';
import type { ApiChannel } from '@/types/channel';
import { setLogSink } from '@/utils/log';
import { CreateOrEditChannel } from './CreateOrEditChannel';

vi.mock('@/actions/remote/channel_switch', { spy: true });
setLogSink(() => {}); // no server answers here

const common = { prepareRecordsOnly: false };
const name = Screens.CREATE_OR_EDIT_CHANNEL;
let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  vi.mocked(switching.switchToChannelById).mockResolvedValue({});
  server = await openTestServer();
  server.client.getChannelMember = async (id) => apiMember(id);
  await setCurrentTeamId(server.operator, 't1');
});
afterEach(async () => {
  Navigation.reset();
  await server.close();
  vi.clearAllMocks();
});

async function open(props: object = {}) {
  registerComponent('Below', () => () => null);
  registerComponent(
    name,
    () => (given: ComponentProps<typeof CreateOrEditChannel>) => server.frame(<CreateOrEditChannel {...given} />),
  );
  await render(<NavigationRoot />);
  await Navigation.setRoot({ name: 'Below' });
  await showModal(name, 'Channel', { passProps: props });
}

const field = (label: string | RegExp) => page.getByRole('textbox', { name: label });
const button = (label: string) => page.getByRole('button', { name: label, exact: true });

test('a refused channel keeps what was typed and waits for a change; a made one opens', async () => {
  const createChannel = vi.fn(async (values: Partial<ApiChannel>) => apiChannel('new', values));
  createChannel
    .mockRejectedValueOnce(new Error('No connection'))
    .mockRejectedValueOnce(Object.assign(new Error('There is one of that name'), { status_code: 400 }));
  server.client.createChannel = createChannel;
  await open();
  await expect.element(button('Create')).toBeDisabled();
  await userEvent.type(field('Name'), `${'x'.repeat(63)}yz{Enter}boats`);
  await expect.element(field('Name')).toHaveValue(`${'x'.repeat(63)}y`);
  await expect.element(field(/^Purpose/)).toHaveValue('boats');
  await userEvent.click(page.getByRole('switch'));
  await userEvent.click(button('Create'));

  await expect.element(page.getByText('No connection')).toBeVisible();
  await new Promise((resolve) => setTimeout(resolve, PRESS_PAUSE_MS));
  await userEvent.click(button('Create')); // the same may succeed now
  await expect.element(page.getByText('There is one of that name')).toBeVisible();
  await expect.element(field(/^Purpose/)).toHaveValue('boats');
  await expect.element(button('Create')).toBeDisabled();
  await field('Name').fill('Ops & Dev');
  await userEvent.click(button('Create'));
  await expect
    .poll(() => vi.mocked(switching.switchToChannelById).mock.calls)
    .toEqual([[SERVER, 'new', { teamId: 't1' }]]);
  expect(createChannel.mock.lastCall).toMatchObject([
    { display_name: 'Ops & Dev', name: 'ops-dev', purpose: 'boats', team_id: 't1', type: 'P' },
  ]);
  expect(Navigation.openIds()).toEqual(['Below']);
});

test('what others change meanwhile stays, in the form and on the server', async () => {
  const store = (display_name: string) =>
    server.operator.handleChannel({ channels: [apiChannel('c1', { display_name, update_at: Date.now() })], ...common });
  await store('Quay');
  await server.operator.handleChannelInfo({ channelInfos: [{ id: 'c1', header: 'Hello', purpose: '' }], ...common });
  server.client.patchChannel = vi.fn(async (id: string, patch: Partial<ApiChannel>) => apiChannel(id, patch));
  await open({ channelId: 'c1' });
  await expect.element(button('Save')).toBeDisabled();
  await field(/^Header/).fill('Hi');
  await field('Name').fill('Quays');
  await store('Pier');
  await field('Name').fill('Quay');
  await expect.element(field('Name')).toHaveValue('Pier');
  await userEvent.click(button('Save'));
  const patch = { display_name: 'Pier', header: 'Hi', purpose: '' };
  await expect.poll(() => vi.mocked(server.client.patchChannel).mock.calls).toEqual([['c1', patch]]);
  await expect.poll(() => Navigation.openIds()).toEqual(['Below']);
  expect(switching.switchToChannelById).not.toHaveBeenCalled();
});

test('a form that was carried off holds what was typed when it opens again, and no other form does', async () => {
  await server.operator.handleChannel({ channels: [apiChannel('c1', { display_name: 'Quay' })], ...common });
  await open({ channelId: 'c1' });
  await field('Name').fill('Pier');
  await dismissAllModals();
  await showModal(name, 'Channel');
  await expect.element(field('Name')).toHaveValue('');
  await dismissAllModals();
  await showModal(name, 'Channel', { passProps: { channelId: 'c1' } });
  await expect.element(field('Name')).toHaveValue('Pier');
  await expect.element(button('Save')).toBeEnabled();
});

test('the header’s suggestions leave its field in sight, and complete it', async () => {
  server.client.autocompleteUsers = async () => ({ users: [apiUser('cleo')] });
  await open();
  const header = page.getByTestId('channel_info_form.header.input');
  await header.fill('Ask @cl');
  const cleo = page.getByRole('button', { name: 'cleo' });
  await expect.element(cleo).toBeVisible();
  const list = page.getByTestId('autocomplete').element().getBoundingClientRect();
  const field = header.element().getBoundingClientRect();
  const gap = Math.max(list.top - field.bottom, field.top - list.bottom);
  expect(gap).toBeGreaterThanOrEqual(0);
  expect(gap).toBeLessThan(30);
  await cleo.click();
  await expect.element(header).toHaveValue('Ask @cleo ');
});
