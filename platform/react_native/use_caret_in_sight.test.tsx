import { useRef } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useCaretInSight } from './use_caret_in_sight';

const LINES = 15;

function Field() {
  const field = useRef<HTMLTextAreaElement>(null);
  useCaretInSight(field);
  const text = Array.from({ length: LINES }, () => 'line').join('\n');
  return <textarea ref={field} defaultValue={text} style={{ fontSize: 26 }} />;
}

test('the caret’s line stays in sight in a field that gets lower, also if that is too low at first', async () => {
  const screen = await render(<Field />);
  const field = screen.getByRole('textbox').element();
  if (!(field instanceof HTMLTextAreaElement)) throw new Error('There is no field');
  const resize = async (...heights: number[]) => {
    for (const height of heights) {
      field.style.height = `${height}px`;
      await new Promise(requestAnimationFrame);
      await new Promise(requestAnimationFrame);
    }
  };
  const lineHeight = () => field.scrollHeight / LINES;
  field.focus();
  for (const line of [15, 8, 1]) {
    await resize(400);
    const caret = line * 'line\n'.length - 1;
    field.setSelectionRange(caret, caret);
    await resize(5, 60);
    const middle = (line - 0.5) * lineHeight();
    expect([field.scrollTop < middle, middle < field.scrollTop + field.clientHeight]).toEqual([true, true]);
  }
});
