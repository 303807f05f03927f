/*
 * Uses the search bar as its owner and its user would: by props, by typing, by its buttons and
 * through `ref`. The callbacks write to one shared list, so the tests can compare which were
 * called and in what order.
 */
import { createRef } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { LocaleProvider } from '@/hooks/user_locale';
import { SearchBar, type SearchBarHandle, type SearchBarProps } from './SearchBar';

const calls: string[] = [];
const props = {
  onChangeText: (text: string) => calls.push(`text "${text}"`),
  onClear: () => calls.push('clear'),
  onCancel: () => calls.push('cancel'),
};
const barWith = (more: SearchBarProps) => (
  <LocaleProvider locale="en">
    <SearchBar {...props} {...more} />
  </LocaleProvider>
);

beforeEach(() => {
  // Empties the list in place, since the callbacks in `props` hold on to this very array.
  calls.length = 0;
});

test('typing goes on from what the owner sets', async () => {
  const screen = await render(barWith({ value: 'tow' }));
  const field = screen.getByRole('searchbox', { name: 'Search' });
  await screen.rerender(barWith({ value: 'town' }));
  await userEvent.type(field, 's');
  await expect.element(field).toHaveValue('towns');
  // The owner's change from "tow" to "town" isn't reported back. Only typing is.
  expect(calls).toEqual(['text "towns"']);
});

// The last value tells whether the field still has the focus after a click on the button.
test.each([
  ['Clear', 'clear', true],
  ['Cancel', 'cancel', false],
])('"%s" empties the field and says so, by mouse and by keyboard', async (name, told, staysInUse) => {
  const screen = await render(barWith({ defaultValue: 'town' }));
  const field = screen.getByRole('searchbox');
  await userEvent.click(field);
  await userEvent.click(screen.getByRole('button', { name }));
  await expect.element(field).toHaveValue('');
  expect(document.activeElement === field.element()).toBe(staysInUse);

  // Brings back both buttons: "Clear" needs a text, and "Cancel" needs the focus, which the first
  // round took away.
  await userEvent.type(field, 'x');
  // The arrow that cancels stands before the field, the button that clears stands after it.
  await userEvent.tab({ shift: name === 'Cancel' });
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveValue('');
  expect(calls).toEqual(['text ""', told, 'text "x"', 'text ""', told]);
});

test('its owner can steer it', async () => {
  const ref = createRef<SearchBarHandle>();
  const screen = await render(barWith({ ref, defaultValue: 'from: ann' }));
  const field = screen.getByRole('searchbox').element() as HTMLInputElement;
  ref.current?.focus();
  ref.current?.setCaretPosition(2, 4);
  expect([field.selectionStart, field.selectionEnd, document.activeElement]).toEqual([2, 4, field]);
  ref.current?.cancel();
  // The text is state and is gone only after the next render, whereas the focus and the selection
  // above change at once.
  await expect.poll(() => field.value).toBe('');
  expect(document.activeElement).toBe(document.body);
  expect(calls).toEqual(['text ""', 'cancel']);
});
