/*
 * Checks text fields, pasting, modals and the date picker on real elements in a browser, since
 * layout, scrolling, history and default actions are what matters here. Most tests render a
 * component, act on it by `userEvent` or by events they build themselves, and then read the
 * element or the calls of a mock. `Navigation` and `Platform` are shared by the tests, so whoever
 * changes them puts them back.
 */
import { Navigation } from '@platform/navigation/navigation';
import { useState } from 'react';
import { Modal, ScrollView, StyleSheet, Text, TextInput } from 'react-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DateTimePicker } from './DateTimePicker';
import { PasteInput } from './PasteInput';
import { Platform } from './platform';

test('a field grows with its text up to its highest, and an address keeps its blanks', async () => {
  const onChangeText = vi.fn();
  const screen = await render(
    <>
      <TextInput
        multiline
        aria-label="message"
        style={{ borderWidth: 1, fontSize: 15, lineHeight: 20, maxHeight: 88, minHeight: 30 }}
      />
      <TextInput keyboardType="email-address" aria-label="address" onChangeText={onChangeText} />
    </>,
  );
  const field = screen.getByLabelText('message');
  const heights = [];
  for (const text of ['', 'one\ntwo\nthree', 'line\n'.repeat(9)]) {
    await userEvent.fill(field, text);
    heights.push(field.element().getBoundingClientRect().height);
  }
  // Borders count in the height. One line needs 20 + 2 = 22 and is raised to the least height, 30.
  // Three lines need 60 + 2 = 62. Nine line breaks make ten lines, 202, which is cut to 88.
  expect(heights).toEqual([30, 62, 88]);
  await userEvent.type(screen.getByLabelText('address'), 'a b ');
  // An input of the type "email" would strip the blank at the end from its value. `inputMode` asks
  // for the same keyboard without that.
  expect(onChangeText).toHaveBeenLastCalledWith('a b ');
  expect(screen.getByLabelText('address').element()).toHaveProperty('inputMode', 'email');
});

test('a field with a height of its own keeps it, and a long form stays where it is while one types', async () => {
  const screen = await render(
    <ScrollView testID="form" style={{ height: 200 }}>
      <TextInput multiline aria-label="header" style={{ height: 80 }} />
      <TextInput multiline aria-label="remarks" defaultValue={'line\n'.repeat(20)} />
      <Text>Below</Text>
    </ScrollView>,
  );
  const header = screen.getByLabelText('header');
  await userEvent.fill(header, 'line\n'.repeat(9));
  expect(header.element().getBoundingClientRect().height).toBe(80);

  const form = screen.getByTestId('form').element();
  const remarks = screen.getByLabelText('remarks').element();
  if (!(remarks instanceof HTMLTextAreaElement)) throw new Error('There is no field');
  // The focus mustn't scroll the form, and the caret goes to the end, where the typed letter is
  // expected.
  remarks.focus({ preventScroll: true });
  remarks.setSelectionRange(remarks.value.length, remarks.value.length);
  // The browser limits this to the farthest possible position, so the place is read back instead
  // of computed.
  form.scrollTop = form.scrollHeight;
  const place = form.scrollTop;
  await userEvent.keyboard('x');
  expect(remarks.value).toMatch(/x$/);
  // A place beyond 200 proves that the form was really scrolled. At 0, staying in place would show
  // nothing.
  expect([place > 200, form.scrollTop]).toEqual([true, place]);
});

// Each row gives the two parts of the title, what the clipboard holds, and whether copying and
// pasting is off. Text that comes with a file decides the second case: the field gets the paste.
test.each([
  ['a file', 'taken', ['Files'], false],
  ['formatted text with its picture', 'left to the field', ['text/plain', 'text/html', 'Files'], false],
  ['text, where copying is off,', 'refused', ['text/plain'], true],
])('%s that is pasted is %s', async (_, outcome, types, disableCopyPaste) => {
  const onPaste = vi.fn();
  const screen = await render(<PasteInput aria-label="field" onPaste={onPaste} disableCopyPaste={disableCopyPaste} />);
  const clipboardData = new DataTransfer();
  for (const type of types) {
    if (type === 'Files') clipboardData.items.add(new File(['abc'], 'a b.txt', { type: 'text/plain' }));
    else clipboardData.setData(type, 'text');
  }
  // Unless it is cancelable, `defaultPrevented` would stay false whatever the field does.
  const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  screen.getByLabelText('field').element().dispatchEvent(event);
  // A taken file and a refused text both stop the browser's own paste.
  expect(event.defaultPrevented).toBe(outcome !== 'left to the field');
  if (outcome !== 'taken') return;
  // The outer lists are the calls and the arguments of a call; the innermost is the list of files
  // that `onPaste` gets.
  expect(onPaste.mock.calls).toMatchObject([[[{ name: 'a b.txt', size: 3, type: 'text/plain' }]]]);
});

test('a file dragged onto a field is taken, instead of being opened by the browser', async () => {
  const onPaste = vi.fn();
  const screen = await render(<PasteInput aria-label="field" onPaste={onPaste} />);
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(new File(['abc'], 'a.txt'));
  // A browser lets a file be dropped only where "dragover" was prevented, so both events have to
  // be.
  for (const type of ['dragover', 'drop']) {
    const event = new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true });
    screen.getByLabelText('field').element().dispatchEvent(event);
    expect(event.defaultPrevented, type).toBe(true);
  }
  expect(onPaste.mock.calls).toMatchObject([[[{ name: 'a.txt' }]]]);
});

/**
 * The modal closes only through `onRequestClose`, so its disappearance shows that the request has
 * arrived.
 */
function Example() {
  const [isOpen, setOpen] = useState(true);
  return (
    <Modal transparent visible={isOpen} onRequestClose={() => setOpen(false)}>
      <Text>in front</Text>
    </Modal>
  );
}

test('the back request reaches an open modal, and nothing beneath it', async () => {
  await Navigation.setRoot({ name: 'A' });
  await Navigation.push({ name: 'B' });
  const screen = await render(<Example />);
  await expect.element(screen.getByText('in front')).toBeVisible();
  // Going back earlier would start from a history entry that doesn't yet stand for the second
  // screen.
  await expect.poll(() => history.state?.step).toBe(1); // the history has followed the screens
  history.back();
  await expect.element(screen.getByText('in front')).not.toBeInTheDocument();
  // B is still open in front of A, so the one step back was used up by the modal.
  expect(Navigation.openIds()).toEqual(['B', 'A']);
  Navigation.reset();
});

// The part that isn't picked is kept as the zone's clock shows it. 22:30 in Helsinki is 20:30 UTC
// in February, at two hours ahead, but 19:30 in July, at three. A picked 07:30 stays on 1 January
// and is 05:30 UTC.
test.each([
  ['date', '2027-02-03', '2027-02-03T20:30:00.000Z'],
  ['date', '2027-07-03', '2027-07-03T19:30:00.000Z'], // summer time
  ['time', '07:30', '2027-01-01T05:30:00.000Z'],
] as const)(
  'a picked %s is an instant of the given zone, and a field left alone gives none',
  async (mode, typed, instant) => {
    const onChange = vi.fn();
    const value = new Date('2027-01-01T20:30:00Z'); // 22:30 there
    const screen = await render(
      <DateTimePicker testID="field" mode={mode} value={value} timeZone="Europe/Helsinki" onChange={onChange} />,
    );
    const field = screen.getByTestId('field').element();
    if (field instanceof HTMLInputElement) field.blur();
    // Leaving the field untouched reports no date but is final, while a typed value is reported as
    // not yet done.
    expect(onChange).toHaveBeenLastCalledWith(undefined, { isDone: true });
    await userEvent.fill(field, typed);
    expect(onChange).toHaveBeenLastCalledWith(new Date(instant), { isDone: false });
  },
);

test('on an iPhone no field has letters so small that the page would zoom', async () => {
  Platform.OS = 'ios';
  // Registered before anything can fail, so that later tests get Android back even if this one
  // throws.
  onTestFinished(() => {
    Platform.OS = 'android';
  });
  const { small } = StyleSheet.create({ small: { fontSize: 15 } });
  const screen = await render(
    <>
      <TextInput />
      <TextInput multiline style={[{ fontSize: 20 }, small]} />
      <TextInput style={{ fontSize: 18 }} />
    </>,
  );
  const fields = screen.getByRole('textbox').elements();
  // Safari on an iPhone zooms in on a focused field with letters below 16 pixels. In the second
  // field the later style wins, and its 15 is raised to 16; the 18 of the third is large enough
  // and stays.
  expect(fields.map((field) => getComputedStyle(field).fontSize)).toEqual(['16px', '16px', '18px']);
});
