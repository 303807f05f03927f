import { AlertHost } from '@platform/react_native/AlertHost';
import { alertQueue } from '@platform/react_native/alert';
import { useRef } from 'react';
import { IntlProvider } from 'react-intl';
import { Alert, DeviceEventEmitter, Pressable, TextInput, type TextInputInstance } from 'react-native';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { useFocusAfterEnter } from './use_focus_after_enter';
import { useGMasDMNotice } from './use_gm_as_dm_notice';
import { useChannelSwitch, useTeamSwitch } from './use_switch';

afterEach(() => {
  alertQueue.reset();
  EphemeralStoreSingleton.reset();
});

test('two switches in a row show no gap', async () => {
  const seen: boolean[] = [];
  const { act } = await renderHook(() => {
    seen.push(useChannelSwitch());
    return useTeamSwitch();
  });
  const emit = (...values: boolean[]) =>
    act(async () => {
      for (const value of values) DeviceEventEmitter.emit('CHANNEL_SWITCH', value);
      await new Promise((resolve) => setTimeout(resolve, 20));
    });
  await emit(true);
  await emit(false, true);
  expect(seen.lastIndexOf(false)).toBe(0);
  await emit(false);
  expect(seen.at(-1)).toBe(false);
});

function Composer() {
  const field = useRef<TextInputInstance>(null);
  useFocusAfterEnter(field);
  return <TextInput ref={field} />;
}

test('what Enter has opened beneath alerts has the focus once the last one is answered by a key', async () => {
  const screen = await render(
    <>
      <Pressable role="button" aria-label="Open" style={{ padding: 9 }} />
      <AlertHost />
    </>,
  );
  await userEvent.keyboard('{Tab}{Enter}');
  Alert.alert('News', '', [{ text: 'Fine' }]);
  Alert.alert('More news', '', [{ text: 'Good' }]);
  await expect.element(screen.getByRole('button', { name: 'Fine' })).toHaveFocus();
  await screen.rerender(
    <>
      <Composer />
      <AlertHost />
    </>,
  );
  await userEvent.keyboard(' ');
  await expect.element(screen.getByRole('button', { name: 'Good' })).toHaveFocus();
  await userEvent.keyboard(' ');
  await expect.element(screen.getByRole('textbox')).toHaveFocus();
});

const dismissed = [{ category: 'system_notice', name: 'GMasDM', value: 'true' }];

test.each([
  ['the server knows nothing of it', 'G', [], false],
  ['the user dismissed it', 'G', dismissed, true],
  ['no group message is open', 'D', [], true],
])('no notice of group messages when %s', async (_, type, preferences, hasFeature) => {
  await renderNotice(type, preferences, { hasFeature });
  expect(alertQueue.first()).toBeUndefined();
});

test('the notice of group messages shows once a start, until the user has enough of it', async () => {
  const { save } = await renderNotice('G', [], { hasFeature: true });
  press('Remind Me Later');
  await renderNotice('G', [], { hasFeature: true });
  expect(alertQueue.first()).toBeUndefined();
  expect(save).not.toHaveBeenCalled();

  EphemeralStoreSingleton.reset();
  const again = await renderNotice('G', [], { hasFeature: true });
  press("Don't Show Again");
  expect(again.save).toHaveBeenCalledWith([{ ...dismissed[0], user_id: 'me' }]);
});

async function renderNotice(type: string, preferences: typeof dismissed, { hasFeature }: { hasFeature: boolean }) {
  const save = vi.fn();
  await renderHook(
    () =>
      useGMasDMNotice('me', type, {
        dismissedGMasDMNotice: preferences,
        hasGMasDMFeature: hasFeature,
        savePreferences: save,
      }),
    {
      wrapper: ({ children }) => <IntlProvider locale="en">{children}</IntlProvider>,
    },
  );
  return { save };
}

function press(text: string) {
  const alert = alertQueue.first();
  const button = alert?.buttons.find((candidate) => candidate.text === text);
  if (!alert || !button) throw new Error(`No alert has the button ${text}`);
  alertQueue.answer(alert, button);
}
