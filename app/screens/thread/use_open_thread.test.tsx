import { Navigation } from '@platform/navigation/navigation';
import { afterEach, expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { Screens } from '@/constants';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { useOpenThread } from './use_open_thread';

afterEach(() => {
  NavigationStoreSingleton.reset();
  EphemeralStoreSingleton.reset();
});

test('a thread that was opened again from within stays the open one until it is left', async () => {
  const open = async () => {
    EphemeralStoreSingleton.setCurrentThreadId('root');
    await Navigation.push({ name: Screens.THREAD });
    return renderHook(() => useOpenThread(Screens.THREAD, 'root', { isCRTEnabled: false }));
  };
  await Navigation.setRoot({ name: Screens.HOME });
  const first = await open();
  const second = await open();
  await first.unmount();
  expect(EphemeralStoreSingleton.getCurrentThreadId()).toBe('root');
  await Navigation.pop();
  await second.unmount();
  expect(EphemeralStoreSingleton.getCurrentThreadId()).toBe('');
});
