/*
 * Checks `FloatingTextInput` in a real browser: how its label looks, how it acts as a button, and
 * where the focus goes after an error. The tests read computed styles and the document's active
 * element, so they cover the styles and the focus rules together. Colours and focus change after
 * an event, which is why many checks wait or poll.
 */
import { useState } from 'react';
import { Pressable, Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Preferences } from '@/constants';
import { FloatingTextInput } from './FloatingTextInput';

/**
 * The two colours are written as `getComputedStyle` returns them, so they can be compared as
 * strings, and they differ from each other.
 */
const theme = { ...Preferences.THEMES.denim, buttonBg: 'rgb(0, 0, 1)', errorTextColor: 'rgb(2, 0, 0)' };

test('the label makes room for a text, and takes the colour of the moment', async () => {
  const screen = await render(<FloatingTextInput theme={theme} label="Name" error="Too short" testID="name" />);
  const field = screen.getByRole('textbox', { name: 'Name' });
  const label = screen.getByText('Name', { exact: true });
  // Reads the style anew on each call, so that `expect.poll` can wait for the end of the label's
  // transition.
  const look = () => {
    const { fontSize, color } = getComputedStyle(label.element());
    return [fontSize, color];
  };
  expect(look()).toEqual(['16px', theme.errorTextColor]);
  await expect.element(field).toHaveAccessibleDescription('Too short');

  await userEvent.click(field, { position: { x: 24, y: 24 } }); // the label covers this place
  await expect.element(field).toHaveFocus();
  // The error is still there, but the focus decides the colour.
  await expect.poll(look).toEqual(['10px', theme.buttonBg]);
  field.element().blur();
  await expect.poll(look).toEqual(['16px', theme.errorTextColor]);

  // No `value` is passed, so this also shows that the field keeps track of its own text: after the
  // blur the label stays small.
  await userEvent.type(field, 'Ann');
  field.element().blur();
  await expect.poll(look).toEqual(['10px', theme.errorTextColor]);
});

test.each([
  [true, 1],
  [false, 0],
])('as a button it takes no text; when it is editable (%s) it can be pressed', async (editable, times) => {
  const onPress = vi.fn();
  const screen = await render(
    <FloatingTextInput theme={theme} label="Team" value="Red" isKeyboardInput={false} {...{ editable, onPress }} />,
  );
  // `force` sends the click even to the button that is disabled in the second case.
  await userEvent.click(screen.getByRole('button', { name: 'Team: Red' }), { force: true });
  expect(onPress).toHaveBeenCalledTimes(times);
  expect(document.activeElement?.tagName).not.toBe('INPUT');
});

/**
 * Two fields get the same error at once, after one that has none, so the focus must land on Pier
 * and neither on Boat nor on Length.
 */
function Form() {
  const [error, setError] = useState<string>();
  return (
    <>
      <FloatingTextInput theme={theme} label="Boat" />
      <FloatingTextInput theme={theme} label="Pier" error={error} />
      <FloatingTextInput theme={theme} label="Length" error={error} />
      <Pressable role="button" disabled={Boolean(error)} onPress={() => setError('Missing')}>
        <Text>Send</Text>
      </Pressable>
    </>
  );
}

test('the first fault takes the focus of whoever sends a form by keyboard, and opens nobody a soft keyboard', async () => {
  const byFinger = await render(<Form />);
  await userEvent.click(byFinger.getByRole('button'));
  // Waits until the error has arrived; otherwise the next check could pass before anything had
  // happened.
  await expect.element(byFinger.getByRole('textbox', { name: 'Pier' })).toHaveAccessibleDescription('Missing');
  expect(document.activeElement?.tagName).not.toBe('INPUT');
  await byFinger.unmount();

  const byKey = await render(<Form />);
  byKey.getByRole('button').element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(byKey.getByRole('textbox', { name: 'Pier' })).toHaveFocus();
});
