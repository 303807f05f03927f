import { expect, test } from 'vitest';
import { highlightMentions, highlightSearchPatterns, highlightWithoutNotification } from './highlights';
import { parseMarkdown } from './parse';
import {
  addEditedIndicator,
  addListItemIndices,
  combineTextNodes,
  keepAutolinks,
  keepHashtags,
  limitNodes,
  parseTaskLists,
  pullOutImages,
} from './passes';
import { convertSearchTermToRegex, parseSearchTerms } from './search_patterns';
import { outline } from './testing/outline';

const tree = (text: string) => combineTextNodes(parseMarkdown(text).copy());
/** Replaces every highlight in an outline by `{…}`. */
const marked = (outlined: string): string => {
  const simpler = outlined.replace(/\w*highlight\w*\[([^[\]]*)\]/, '{$1}');
  return simpler === outlined ? outlined : marked(simpler);
};

test.each([
  ['3. a\n1. b\n   - c', 'list[item 3[a]item 4[blist[item 1[c]]]]'],
  ['0. a', 'list[item 0[a]]'],
  ['- [x] a\n- [ ] b', 'list[item 1[<checkbox true>a]item 2[<checkbox false>b]]'],
  ['- [X] a\n- [x]b\n\n  [x] c', 'list[item 1[[X] a]item 2[[x]b[x] c]]'],
])('the items of %j are numbered and ticked as %s', (text, expected) => {
  expect(outline(parseTaskLists(addListItemIndices(tree(text))))).toBe(expected);
});

test('an image knows the link round it, but not in a table, and the parsed tree stays as it was', () => {
  const text = '[![a](p.png)](/to)\n\n|[![a](p.png)](/to)|\n|-|';
  const [paragraph, table] = pullOutImages(tree(text)).children;
  expect(paragraph?.firstChild?.firstChild?.fields.linkDestination).toBe('/to');
  expect(table?.firstChild?.firstChild?.firstChild?.firstChild?.fields).toEqual({ destination: 'p.png' });
  expect(tree(text).firstChild?.firstChild?.firstChild?.fields).toEqual({ destination: 'p.png' });
});

test('short hashtags and bare addresses of other schemes become text', () => {
  const text = '#ab #abc ftp://a https://b <ftp://c> www.d.example';
  expect(outline(keepHashtags(keepAutolinks(tree(text), ['https']), 3))).toBe(
    '#ab <hashtag abc> ftp://a link https://b[https://b] link ftp://c[ftp://c] link http://www.d.example[www.d.example]',
  );
});

test.each([
  [0, 'a emph[b] cd'],
  [7, 'a emph[b] cd'],
  [4, 'a emph[b]<max_nodes_warning>'],
])('with at most %i nodes a text of seven reads %s', (limit, expected) => {
  expect(outline(limitNodes(tree('a *b* c\n\nd'), limit))).toBe(expected);
});

test.each([
  ['text', ['paragraph']],
  ['# title', ['heading']],
  ['- item', ['list', 'paragraph']],
  ['', ['paragraph']],
])('"(edited)" ends %j in the last of %j', (text, blocks) => {
  const document = addEditedIndicator(tree(text));
  expect(document.children.map(({ kind }) => kind)).toEqual(blocks);
  expect(document.lastChild?.lastChild?.kind).toBe('edited_indicator');
});

test.each([
  ['john', 'John, john__ johnny john_doe `john`', '{John}, {john}__ johnny john_doe <code john>'],
  ['John!', 'john John', 'john {John}'],
  ['@john', '@john. @john.doe @johnny', '{<at_mention john.>} {<at_mention john.doe>} <at_mention johnny>'],
  ['a-b (c', 'x a-b (c', 'x {a-b (c}'],
  ['C++', 'C++, c++x', '{C++}, c++x'],
  ['世界', '你好世界啊', '你好{世界}啊'],
  ['Zoë', 'zoë, Zoëy @zoë', '{zoë}, Zoëy {<at_mention zoë>}'],
  ['иван', 'Иван диван Иванов', '{Иван} диван Иванов'],
  ['राम', 'राम रामी विराम', '{राम} रामी विराम'],
  ['تیم۲', 'تیم۲ تیم۲۱', '{تیم۲} تیم۲۱'],
  ['ilan', 'İlan AİLANI İLAN.', '{İlan} AİLANI {İLAN}.'],
  ['ırmak', 'Irmak', '{Irmak}'],
  ['İpek!', 'ipek İpek', 'ipek {İpek}'],
  ['ivy', '@İvy', '{<at_mention İvy>}'],
  [' ', 'a b @c', 'a b <at_mention c>'],
])('the mention key "%s" marks "%s" as "%s"', (key, text, expected) => {
  const keys = [{ key: key.replace('!', ''), caseSensitive: key.endsWith('!') }];
  expect(marked(outline(highlightMentions(tree(text), keys)))).toBe(expected);
});

test('of two highlight keys the longer wins, in any case and every time', () => {
  const keys = [{ key: 'ab' }, { key: 'ab c', caseSensitive: true }, { key: 'café' }];
  const highlighted = highlightWithoutNotification(tree('AB C ab *ab* Café cafés @ab'), keys);
  expect(marked(outline(highlighted))).toBe('{AB C} {ab} emph[{ab}] {Café} cafés <at_mention ab>');
});

test.each([
  [['a', 'b'], 'b a b', 'b {a} {b}'],
  [['b', 'a'], 'b a', '{b} {a}'],
  [['foo*'], 'Football afoo', '{Foo}tball afoo'],
  [['#a'], 'x #a #ab #A', 'x {<hashtag a>} <hashtag ab> {<hashtag A>}'],
  [['let'], '`a let b`', 'a {<code let>} b'],
  [['ไทย', '日本*'], 'ภาษาไทยดี 在日本的', 'ภาษา{ไทย}ดี 在{日本}的'],
  [['été', 'ελλ*'], 'répété Été Ελλάδα', 'répété {Été} {Ελλ}άδα'],
  [['izmir', '#ışık'], 'x İZMİR #IŞIK', 'x {İZMİR} {<hashtag IŞIK>}'],
  [[''], 'a', 'a'],
])('the search terms %j mark "%s" as "%s"', (terms, text, expected) => {
  expect(marked(outline(highlightSearchPatterns(tree(text), terms.map(convertSearchTermToRegex))))).toBe(expected);
});

test.each([
  ['hello "big world" in:town-square', ['hello', 'big world']],
  ['-from:someone foo', ['foo']],
  ['x -in:y z within:x', ['x', 'z', 'within:x']],
  ['@john.doe and', ['john.doe', 'and']],
  ['@john-smith', ['john', 'smith']],
  ['foo* #tag tag# C++ --- élan!', ['foo*', '#tag', 'tag', 'C', '', 'élan']],
  ['दिल्ली ۱۲ 東京　ที่', ['दिल्ली', '۱۲', '東京', 'ที่']],
  ['"abc', ['abc']],
  ['', []],
  ['two\nlines', undefined],
])('a search for %j has the terms %j', (text, terms) => expect(parseSearchTerms(text)).toEqual(terms));

const FIRST_NAME = { key: 'Ann', caseSensitive: true };
const keys = ['@ann', 'ann', 'harbour', 'ferry', 'boat'].map((key) => ({ key }));

// All but the first are far longer than a message, so that a time that grows by the square of the length shows.
test.each([
  ['a tag with blanks that could also be values', () => parseMarkdown(`<a${' b=\u00a0c'.repeat(26)}`)],
  ['addresses with no blank between them', () => parseMarkdown('http://a/を'.repeat(2000) + '…'.repeat(20_000))],
  ['images without an end', () => parseMarkdown('![ '.repeat(40_000))],
  ['one’s name all over', () => highlightMentions(tree('ann '.repeat(12_000)), keys)],
  ['one’s first name all over', () => highlightMentions(tree('Ann… '.repeat(10_000)), [...keys.slice(2), FIRST_NAME])],
  ['one’s keyword all over', () => highlightWithoutNotification(tree('ann '.repeat(12_000)), keys)],
  [
    'one’s keyword between Turkish letters',
    () => highlightWithoutNotification(tree('港ı'.repeat(20_000)), [{ key: '港' }]),
  ],
  ['a search for a long line', () => parseSearchTerms(`a${'='.repeat(50_000)}a`)],
])('%s: reading that takes less than a second of the processor’s time', (_, read) => {
  const start = process.cpuUsage();
  read();
  expect(process.cpuUsage(start).user).toBeLessThan(1_000_000);
});
