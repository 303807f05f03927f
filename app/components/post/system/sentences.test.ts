/*
 * Checks which sentence a system post turns into by formatting the message that `sentenceOf` picks
 * with the English texts. The tables keep two empty results apart: null for a post that lacks a
 * value, and undefined for a type without a sentence. Texts marked as free of Markdown get the
 * prefix `plain: `, so one string covers both wording and flag.
 */
import { expect, test } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import { sentenceOf } from './sentences';

const guests = { username: 'ann', addedUsername: '@gus' };

// A header of 5 isn't a string and counts as empty, so that row reads as a removal.
test.each([
  ['header_change', { new_header: 'B' }, 'ann', '@ann updated the channel header to: B'],
  ['header_change', { old_header: 'A', new_header: 'B' }, 'ann', '@ann updated the channel header from: A to: B'],
  ['header_change', { old_header: 'A', new_header: 5 }, '@ann', '@ann removed the channel header (was: A)'],
  ['header_change', undefined, 'ann', null],
  ['header_change', { new_header: 'B' }, undefined, null],
  ['purpose_change', { old_purpose: 'A' }, 'ann', 'plain: @ann removed the channel purpose (was: A)'],
  ['displayname_change', { new_displayname: 'B' }, 'ann', '@ann updated the channel display name from:  to: B'],
  ['channel_deleted', {}, undefined, ' archived the channel'],
  ['channel_restored', {}, undefined, null],
  ['guest_join_channel', guests, 'bob', '@ann joined the channel as a guest.'],
  ['add_guest_to_chan', guests, 'bob', '@gus added to the channel as a guest by @ann.'],
  ['add_guest_to_chan', { username: 'ann' }, 'bob', null],
  ['convert_channel', {}, 'ann', undefined],
])('%s with %j by %s reads %j', (type, props, author, text) => expect(textOf(type, props, { author })).toBe(text));

test.each([
  ['guest_join_channel', '@ann **joined the channel**.'],
  ['add_guest_to_chan', '@gus **added to the channel** by @ann.'],
])('where guests aren’t told apart, %s reads %j', (type, text) =>
  expect(textOf(type, guests, { author: 'bob', hideGuestTags: true })).toBe(text),
);

function textOf(
  type: string,
  props: Record<string, unknown> | undefined,
  { author, hideGuestTags = false }: { author?: string; hideGuestTags?: boolean } = {},
) {
  const sentence = sentenceOf({ type: `system_${type}`, props }, author, { hideGuestTags });
  if (!sentence) return sentence;
  return `${sentence.isPlain ? 'plain: ' : ''}${getIntlShape('en').formatMessage(sentence.message, sentence.values)}`;
}
