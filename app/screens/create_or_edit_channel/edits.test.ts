/*
 * Checks when the form can be saved, what a change sends, and what becomes of an edit that is
 * taken back after the stored values have changed. The first two are tables of stored values,
 * edits and the expected result, while the last builds its edits through `withEdit`, as the form
 * does.
 */
import { expect, test } from 'vitest';
import { withEdit } from '@/utils/entered';
import { canSave, type Edits, patchFor, type Stored, valuesOf } from './edits';

const channel = { type: 'O', displayName: 'Quay' } as const;
const channelInfo = { header: 'Hello', purpose: 'Boats' };
const known: Stored = { channel, channelInfo };
/**
 * The empty name must neither prevent saving nor turn up in the patch.
 */
const direct: Stored = { channel: { type: 'D', displayName: '' }, channelInfo };

test.each<[string, Stored, Edits, boolean]>([
  ['a new channel without a name', {}, { header: 'Hello' }, false],
  ['a new channel with a name', {}, { displayName: 'Pier' }, true],
  ['a new channel with a name of blanks', {}, { displayName: ' ' }, false],
  ['nothing changed', known, {}, false],
  ['a change taken back', known, { header: 'Hello' }, false],
  ['another header', known, { header: '' }, true],
  ['no name any more', known, { displayName: ' ' }, false],
  ['nothing changed, and nothing known beside the name', { channel }, {}, false],
  ['a direct message without a name', direct, { header: 'Hi' }, true],
])('%s can be saved or not', (_, stored, edits, expected) => expect(canSave(stored, edits)).toBe(expected));

test.each<[string, Stored, Edits, object]>([
  ['one field', known, { header: 'Hi' }, { display_name: 'Quay', header: 'Hi', purpose: 'Boats' }],
  ['a name, where nothing else is known', { channel }, { displayName: 'Pier' }, { display_name: 'Pier' }],
  ['a direct message', direct, { header: 'Hi' }, { header: 'Hi' }],
])('a change of %s sends what is known', (_, stored, edits, patch) => expect(patchFor(stored, edits)).toEqual(patch));

test('a text that was taken back gives way to what others have set meanwhile, but not to what it was saved as', () => {
  const blank: Stored = { channel, channelInfo: { header: '', purpose: '' } };
  const typed = withEdit(valuesOf(blank, {}), { edits: {}, before: {} }, { header: 'Hi' });
  // The header was empty when typing began and is stored as `Hello` by now. Emptying the field
  // leads back to the start, so the edit is dropped and `Hello` shows.
  expect(withEdit(valuesOf(known, {}), typed, { header: '' }).edits).toEqual({});
  // Here the stored `Hi` is the typed text itself, so emptying the field is a real change and
  // stays an edit.
  const saved: Stored = { channel, channelInfo: { header: 'Hi', purpose: '' } };
  expect(withEdit(valuesOf(saved, {}), typed, { header: '' }).edits).toEqual({ header: '' });
});
