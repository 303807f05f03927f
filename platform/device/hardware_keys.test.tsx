/*
 * Types real and synthetic keys into a page whose `Composer` hooks the keyboard and reports the
 * name of the handler that ran. `heard` collects these names, and `splice(0)` empties it between
 * steps. `takes` is what the handler returns, so it decides whether the field still gets the key.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useHardwareKeyboardEvents } from './hardware_keys';

function Composer({ onKey }: { onKey: (key: string) => unknown }) {
  useHardwareKeyboardEvents({
    onEnterPressed: () => onKey('send'),
    onShiftEnterPressed: () => onKey('break'),
    onFindChannels: () => onKey('find'),
  });
  return (
    <>
      <textarea aria-label="Message" />
      <button type="button" aria-label="Attach" />
    </>
  );
}

test('Enter in a text is heard unless a word is being composed, and a handler may leave it to the field', async () => {
  const heard: string[] = [];
  let takes = true;
  const screen = await render(
    <Composer
      onKey={(key) => {
        heard.push(key);
        return takes;
      }}
    />,
  );
  const message = screen.getByRole('textbox');
  await userEvent.type(message, 'Hi{Enter}{Shift>}{Enter}{/Shift}{Control>}k{/Control}');
  expect(heard.splice(0)).toEqual(['send', 'break', 'find']);
  await expect.element(message).toHaveValue('Hi');
  // The key's letter isn't Latin, so `code` decides that this is Ctrl + K.
  const onPersianKeyboard = { key: 'ن', code: 'KeyK', ctrlKey: true, bubbles: true };
  message.element().dispatchEvent(new KeyboardEvent('keydown', onPersianKeyboard));
  expect(heard.splice(0)).toEqual(['find']);

  const composing = { key: 'Enter', code: 'Enter', isComposing: true, bubbles: true };
  message.element().dispatchEvent(new KeyboardEvent('keydown', composing));
  // The click moves the focus to the button, where Enter is a press and not typed text.
  await screen.getByRole('button').click();
  await userEvent.keyboard('{Enter}');
  expect(heard).toEqual([]);

  takes = false;
  await userEvent.type(message, '{Enter}');
  await expect.element(message).toHaveValue('Hi\n');
});
