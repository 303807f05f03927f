import { expect, test } from 'vitest';
import { type CheckedElement, checkDialogElementForError } from './form_checks';

const radio = { type: 'radio', options: [{ value: 'calm' }] };

test.each<[Partial<CheckedElement>, unknown, string | undefined]>([
  [{}, '', 'required'],
  [{ type: 'select' }, undefined, 'required'],
  [{ type: 'bool' }, false, undefined],
  [{ optional: true, min_length: 5, subtype: 'email' }, '', undefined],
  [{ type: 'textarea', min_length: 5 }, 'four', 'too_short'],
  [{ min_length: 4 }, 'four', undefined],
  [{ subtype: 'email' }, 'ann', 'bad_email'],
  [{ subtype: 'email' }, 'a@', undefined],
  [{ subtype: 'number' }, '12x', 'bad_number'],
  [{ subtype: 'number' }, '-Infinity', 'bad_number'],
  [{ subtype: 'number' }, ' 1e3 ', undefined],
  [{ subtype: 'number', min_length: 2 }, 0, undefined],
  [{ subtype: 'url' }, 'HTTPS://a.example', 'bad_url'],
  [{ subtype: 'url' }, 'http://a.example', undefined],
  [radio, 'storm', 'invalid_option'],
  [radio, 'calm', undefined],
  [{ ...radio, optional: true }, undefined, undefined],
])('a field %j that holds %j has the fault %s', (element, value, fault) => {
  const error = checkDialogElementForError({ name: 'field', type: 'text', ...element }, value);
  expect(error?.id.split('.').at(-1)).toBe(fault);
});
