import { expect, test } from 'vitest';
import { reEmoji, reEmoticon, reMain } from './emoji';

test.each([
  [':smile: hi', 'smile'],
  [':smile:,', 'smile'],
  [':+1::-1:', '+1'],
  [':smile:x', undefined],
  ['hi :smile:', undefined],
])('the emoji that %s begins with is %s', (text, name) => expect(reEmoji.exec(text)?.[1]).toBe(name));

const emoticons = [
  ...[':)', ':-)', ';)', ';-)', ':o', ':-o', ':]', ':-]', ':d', ':-d', 'x-d', ':p', ':-p', ':[', ':@', ':-[', ':-@'],
  ...[':(', ':-(', ":'(", ':’(', ":'-(", ':’-(', ':/', ':-/', ':s', ':-s', ':|', ':-|', ':$', ':-$', ':-x'],
  ...['<3', '&lt;3', '</3', '&lt;/3', ':`(', ':`-(', ':&#x27;(', ':&#39;('],
];

test('emoticons are known before a space, a mark or the end', () => {
  const found = (text: string) => reEmoticon.exec(text)?.[0];
  expect(emoticons.filter((emoticon) => found(emoticon) !== emoticon)).toEqual([]);
  expect(found(':D? yes')).toBe(':D');
  expect([':)x', ':x', ';p', 'xd', 'a :)'].filter(found)).toEqual([]);
});

test.each([
  ['a:b', ['a', ':b']],
  ['two\nlines <3', ['two\nlines ', '<3']],
  ['\n:', ['\n', ':']],
])('plain text %j falls into %j', (text, parts) => {
  const found: string[] = [];
  for (let rest = text; rest; rest = rest.slice(found.at(-1)?.length)) found.push(reMain.exec(rest)?.[0] ?? rest);
  expect(found).toEqual(parts);
});
