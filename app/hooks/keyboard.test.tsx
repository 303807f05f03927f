import { useRef } from 'react';
import { Text, View, type ViewInstance } from 'react-native';
import { afterAll, expect, test, vi } from 'vitest';
import { render, renderHook } from 'vitest-browser-react';
import { useAvoidKeyboard, useKeyboardHeight, useKeyboardOverlap } from './keyboard';

const real = window.visualViewport;
const { clientHeight } = document.documentElement;
const visible = Object.assign(new EventTarget(), { height: clientHeight, scale: 1 });
Object.defineProperty(window, 'visualViewport', { value: visible, configurable: true });
afterAll(() => Object.defineProperty(window, 'visualViewport', { value: real }));

function openKeyboard(height: number) {
  visible.height = clientHeight - height;
  visible.dispatchEvent(new Event('resize'));
}

/** The form is 400 high and ends 100 above the window's lower edge. */
function Form() {
  const view = useRef<ViewInstance>(null);
  const overlap = useKeyboardOverlap(view, 400);
  return (
    <View ref={view} style={{ bottom: 100, height: 400, position: 'absolute' }}>
      <Text>{[useKeyboardHeight(), overlap].join(' ')}</Text>
    </View>
  );
}

test('a screen knows the keyboard, how much of a view it covers, and gets forms out of its way', async () => {
  const { container } = await render(<Form />, {
    wrapper: ({ children }) => <div style={{ inset: 0, position: 'fixed' }}>{children}</div>,
  });
  const scrollToPosition = vi.fn();
  await renderHook(() => useAvoidKeyboard({ current: { scrollToPosition } }));
  const shown = () => container.textContent;
  for (const [height, expected] of [
    [300, '300 200'],
    [90, '90 0'],
    [0, '0 0'],
  ] as const) {
    openKeyboard(height);
    await expect.poll(shown).toBe(expected);
  }
  const offsets = scrollToPosition.mock.calls.map(([, y]) => y);
  expect(offsets.filter((y, index) => y !== offsets[index - 1])).toEqual([0, 100, 0]);
});
