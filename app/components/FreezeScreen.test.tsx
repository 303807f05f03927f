/*
 * Drives `FreezeScreen` through the device event alone, and checks that new children stay unseen
 * while it is covered.
 */
import { DeviceEventEmitter, Text } from 'react-native';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { FreezeScreen } from './FreezeScreen';

test('behind a view that fills the window nothing is drawn anew, until that view goes', async () => {
  const of = (text: string) => (
    <FreezeScreen>
      <Text>{text}</Text>
    </FreezeScreen>
  );
  const { container, rerender } = await render(of('old'));
  const freeze = (covered: boolean) => DeviceEventEmitter.emit('FREEZE_SCREEN', covered);
  freeze(true);
  // The placeholder's default `#000` reads as rgb(0, 0, 0). Waiting for it ensures that the freeze
  // precedes the new text.
  await expect.poll(() => container.innerHTML).toContain('rgb(0, 0, 0)');
  await rerender(of('new'));
  expect(container.textContent).toBe('old');
  freeze(false);
  await expect.poll(() => container.textContent).toBe('new');
});
