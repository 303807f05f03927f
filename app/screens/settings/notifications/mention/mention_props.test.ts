/*
 * Checks how the stored keys are split into username and keywords, and how typed text becomes
 * keywords.
 */
import { expect, test } from 'vitest';
import { getMentionProps, getUniqueKeywordsFromInput } from './mention_props';

const kite = (mention_keys: string) =>
  getMentionProps({ username: 'kite', firstName: '', notifyProps: { mention_keys } });

// The username has to match exactly: "Kite" stays a keyword for the user kite.
test.each([
  ['kite,@kite', true, ['@kite']],
  ['Kite,,work', false, ['Kite', 'work']],
])('the stored keys %s', (keys, usernameMention, mentionKeywords) => {
  expect(kite(keys)).toMatchObject({ usernameMention, mentionKeywords });
});

// Case counts here too: "Foo" is added beside "foo", but only once.
test.each([
  ['red,green', ['red', 'green']],
  ['قایق، لنگر', ['قایق', 'لنگر']],
  [' big cat ', ['bigcat']],
  ['議事録、締切，会議', ['議事録', '締切', '会議']],
  ['Foo,foo,Foo', ['Foo']],
  [' , ,', []],
])('typing "%s" behind the keyword foo adds %j', (text, added) => {
  expect(getUniqueKeywordsFromInput(text, ['foo'])).toEqual(['foo', ...added]);
});
