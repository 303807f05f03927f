import { Navigation, navigationView } from '@platform/navigation/navigation';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openNotification } from '@/actions/remote/notification';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { apiUser } from '@/database/testing/test_records';
import { convertToNotificationData } from '@/utils/notification';
import { glyphCharacter } from '@/utils/theme/icon_font';
import { InAppNotification } from './InAppNotification';

vi.mock('@/actions/remote/notification', () => ({ openNotification: vi.fn() }));

let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  server = await openTestServer();
  await server.operator.handleUsers({ users: [apiUser('ann')], prepareRecordsOnly: false });
  await Navigation.showOverlay({ name: 'InAppNotification' });
});
afterEach(async () => {
  vi.useRealTimers();
  vi.mocked(openNotification).mockClear();
  Navigation.reset();
  await server.close();
});

const isOpen = () => navigationView.display().overlays.length > 0;
const message = { type: 'message', channel_id: 'boats', channel_name: 'Boats', message: 'Look', sender_id: 'ann' };

const show = (payload: object = {}, serverName?: string) => {
  const notification = convertToNotificationData({ payload: { ...message, ...payload } }, { tapped: false });
  const props = { componentId: 'InAppNotification', notification, serverName, serverUrl: SERVER };
  return render(<InAppNotification {...props} />);
};

test('a tap closes the banner, and then opens its message once', async () => {
  const screen = await show({}, 'Harbour');
  const banner = screen.getByRole('button');
  await expect.element(banner).toHaveTextContent('BoatsLookHarbour');
  await banner.dblClick();
  expect(isOpen()).toBe(false);
  expect(openNotification).toHaveBeenCalledExactlyOnceWith(SERVER, expect.objectContaining({ userInteraction: false }));
});

test('it leaves the buttons of a form’s bar free', async () => {
  await Navigation.setRoot({ name: 'Form', options: { topBar: { visible: true, height: 56 } } });
  const banner = (await show()).getByRole('alert').element();
  expect(banner.getBoundingClientRect().top).toBe(56);
});

test('left alone it slides out of sight after five seconds, and takes taps without a word for half a second more', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const screen = await show();
  const button = screen.getByRole('button').element();
  const lowerEdge = async () => {
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    for (const move of button.getAnimations({ subtree: true })) move.finish();
    return screen.getByText('Look').element().getBoundingClientRect().bottom;
  };
  await vi.advanceTimersByTimeAsync(4999);
  expect(await lowerEdge()).toBeGreaterThan(0);
  await vi.advanceTimersByTimeAsync(1);
  expect(await lowerEdge()).toBeLessThan(0);
  await vi.advanceTimersByTimeAsync(499);
  const { x, y, height, width } = button.getBoundingClientRect();
  expect(document.elementFromPoint(x + width / 2, y + height / 2)).toBe(button.parentElement);
  expect(isOpen()).toBe(true);
  await vi.advanceTimersByTimeAsync(1);
  expect(isOpen()).toBe(false);
});

test('drawn up it leaves, and opens nothing', async () => {
  const screen = await show();
  const banner = screen.getByRole('alert');
  await userEvent.dragAndDrop(banner, banner, { sourcePosition: { x: 50, y: 40 }, targetPosition: { x: 50, y: 5 } });
  await expect.poll(isOpen).toBe(false);
  expect(openNotification).not.toHaveBeenCalled();
});

const hook = { from_webhook: 'true' };
const ICON = '/relay/https/harbour.example/hook.png';
const PERSON = '/relay/https/harbour.example/api/v4/users/ann/image';

test.each([
  ['a person', {}, PERSON],
  ['someone unknown', { sender_id: 'zoe' }, '/icon-192.png'],
  ['an integration', hook, glyphCharacter('webhook')],
  ['an integration with a picture', { ...hook, override_icon_url: '/hook.png' }, ICON],
  ['an integration in the name of a person', { ...hook, use_user_icon: 'true' }, PERSON],
])('the icon of %s', async (_, payload, icon) => {
  await server.setConfig({ EnablePostIconOverride: 'true' });
  const { container } = await show(payload);
  const shown = () => container.querySelector('img')?.getAttribute('src') ?? container.textContent;
  await expect.poll(shown).toContain(icon);
});
