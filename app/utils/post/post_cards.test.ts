/*
 * Gives malformed and well-formed props to the readers of attachments and app bindings. What
 * counts is that odd data yields no cards instead of an exception, and that reading leaves the
 * props unchanged.
 */
import { expect, test } from 'vitest';
import { textOfField } from '@/utils/integration/message_attachment';
import { attachmentsOf, bindingCardsOf } from './post_cards';

// One bad entry hides its valid neighbours too: a title of 7 beside "Fine" gives 0 cards. Null
// `fields` are accepted, null `actions` aren't.
test.each([
  [[{ fields: null, ts: 5 }, { fields: [1, null, ['a']].map((value) => ({ value })) }], 2],
  [{ title: 'Not in a list' }, 0],
  [[{ title: 'Fine' }, { title: 7 }], 0],
  [[{ title: 'Fine' }, 'text'], 0],
  [[{ fields: [{ short: 'true' }] }], 0],
  [[{ fields: [{ value: { toString: 1 } }] }], 0],
  [[{ actions: null }], 0],
  [[{ actions: [{ options: [{ value: 1 }] }] }], 0],
])('the attachments %j make %i cards', (attachments, count) => {
  expect(attachmentsOf({ attachments })).toHaveLength(count);
});

test('a field shows numbers and lists, and nothing for a record', () => {
  // Converting `{ toString: 1 }` to a text would throw, so it must become an empty entry, as in
  // "a,,b".
  const values = [0, ['a', { toString: 1 }, 'b'], {}, null];
  expect(values.map((value) => textOfField({ value }))).toEqual(['0', 'a,,b', '', '']);
});

const submit = { path: '/go' };
const card = (bindings: unknown[], location = '/post_menu') => ({ app_id: 'app', location, bindings });
const approve = { location: 'approve', label: 'Approve', submit };

// The first card differs only in its location from one that works below. The others each hold one
// value of a wrong type.
test.each([
  [[card([approve], '/in_post')]],
  [[card([approve]), null]],
  [[card([approve, { label: 7, submit }])]],
  [[card([{ label: 'Form', form: { submit, fields: [{ name: 'pier', position: '1' }] } }])]],
  [[card([{ label: 'Call', submit: { expand: { post: true } } }])]],
])('the bindings %j make no card', (app_bindings) => expect(bindingCardsOf({ app_bindings })).toEqual([]));

test('an app’s controls have the same locations however often they are read, and each label once', () => {
  const menu = { location: 'choose', label: 'Choose', bindings: [{ location: 'yes', label: 'Yes', submit }] };
  const props = { app_bindings: [card([approve, { ...approve, location: 'again' }, menu])] };
  // The first reading is there to show that it doesn't lengthen the locations for the second.
  // "again" repeats the label "Approve" and is dropped, which leaves two controls.
  bindingCardsOf(props);
  expect(bindingCardsOf(props)[0]?.bindings).toMatchObject([
    { location: '/post_menu//post_menu/approve' },
    { bindings: [{ location: '/post_menu//post_menu/choose//post_menu/choose/yes' }] },
  ]);
});
