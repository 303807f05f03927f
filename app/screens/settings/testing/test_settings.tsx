import { alertQueue } from '@platform/react_native/alert';
import { type ReactNode, StrictMode } from 'react';
import { View } from 'react-native';
import { expect, onTestFinished, vi } from 'vitest';
import { cleanup, type RenderResult, render } from 'vitest-browser-react';
import { sendWishes } from '@/actions/wish/wish';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import type { Theme } from '@/constants/preferences';
import { apiUser } from '@/database/testing/test_records';
import type { ApiPreference } from '@/types/preference';
import type { ApiUser } from '@/types/user';

export const SCREEN = 'Setting';

/** Opens a server that accepts all changes of its user "me". It is closed at the end of the test. */
export async function openSettingsServer({
  user = {},
  config = {},
}: {
  user?: Partial<ApiUser>;
  config?: Record<string, string>;
} = {}) {
  const server = await openTestServer();
  onTestFinished(async () => {
    await cleanup();
    await savesDone();
    alertQueue.reset();
    await server.close();
  });

  let me = apiUser('me', { roles: '', ...user });
  const patch = (changes: Partial<ApiUser>) => {
    me = { ...me, ...changes, update_at: me.update_at + 1 };
    return me;
  };
  const storeUser = (changes: Partial<ApiUser>) =>
    server.operator.handleUsers({ users: [patch(changes)], prepareRecordsOnly: false });
  await storeUser({});
  await server.setConfig(config);

  vi.spyOn(server.client, 'getMe').mockImplementation(async () => me);
  const savePreferences = vi.spyOn(server.client, 'savePreferences').mockResolvedValue({ status: 'OK' });
  return {
    ...server,
    storeUser,
    savePreferences,
    patchMe: vi.spyOn(server.client, 'patchMe').mockImplementation(async (changes) => patch(changes)),
    savedPreferences: () =>
      savePreferences.mock.calls.flatMap(([, list]: [string, ApiPreference[], ...unknown[]]) =>
        list.map(({ name, value }) => [name, value]),
      ),
    /** With `StrictMode`, as the app has it in development, where it mounts each screen twice. */
    show: (screen: ReactNode, theme?: Theme) =>
      render(<StrictMode>{server.frame(<View style={{ height: 800 }}>{screen}</View>, theme)}</StrictMode>),
  };
}

/** Closes the screen, and waits until the settings are saved. */
export async function leave({ unmount }: RenderResult) {
  await unmount();
  await savesDone();
}

/** Waits for the alert with this title, and presses a button in it. */
export async function answerAlert(title: string, text: string) {
  await expect.poll(() => alertQueue.first()?.title).toBe(title);
  const alert = alertQueue.first();
  const button = alert?.buttons.find((offered) => offered.text === text);
  if (alert && button) alertQueue.answer(alert, button);
}

/** Waits until all choices so far are stored and sent. */
export const savesDone = () => sendWishes(SERVER);
