import { createRequire } from 'node:module';
import { expect, test } from 'vitest';
import { namesIn } from './names';
import type { MarkdownNode } from './node';
import { parseMarkdown } from './parse';
import { combineTextNodes } from './passes';
import { HOSTILE_TEXTS } from './testing/hostile_texts';
import { outline } from './testing/outline';

const inline = (text: string) => outline(combineTextNodes(parseMarkdown(text).copy()));

test.each([
  ['hi @ann.lee, @Bob. and @zoë_', 'hi <at_mention ann.lee>, <at_mention Bob.> and <at_mention zoë_>'],
  ['a@b zoë@x \\@ann `@ann` @ @.', 'a@b zoë@x @ann <code @ann> @ @.'],
  ['你好@ann你好', '你好<at_mention ann>你好'],
  ['و@ann #خانه‌ها #تیم۱۲.', 'و<at_mention ann> <hashtag خانه‌ها> <hashtag تیم۱۲>.'],
  ['**「重要」**な知らせ。**注意！**です', 'strong[「重要」]な知らせ。strong[注意！]です'],
  ['**중요(필독)**은 ~~취소(오늘)~~는 a**(b)**c', 'strong[중요(필독)]은 del[취소(오늘)]는 a**(b)**c'],
  ['(*a*) (`*`) (__b__)', '(emph[a]) (<code *>) (strong[b])'],
  ['_thanks @ann_. _~dev_', 'emph[thanks <at_mention ann>]. emph[<channel_link dev>]'],
  ['~town-square. ~dev_ a~b ~~gone~~', '<channel_link town-square>. <channel_link dev_> a~b del[gone]'],
  ['see #v1.2. #größe c#x #1', 'see <hashtag v1.2>. <hashtag größe> c#x #1'],
  [':+1::white_check_mark: 10:30: :a:b', '<emoji +1><emoji white_check_mark> 10:30: :a:b'],
  [
    ':) a:) <3 **;-)** :D :Dog',
    '<emoji slightly_smiling_face> a:) <emoji heart> strong[<emoji wink>] <emoji smile> :Dog',
  ],
  ['$a_1 * b_2 * \\$$ costs $5 or $6, $5-$6', '<latex_inline a_1 * b_2 * \\$> costs $5 or $6, $5-$6'],
  ['[@ann ~a #tag www.a.com :x:](/to)', 'link /to[@ann ~a #tag www.a.com <emoji x>]'],
  ['[a :](/to) [$a](/b$)', 'link /to[a :] link /b$[$a]'],
  ['[x](javascript:alert(1)) <b>hi</b>', 'link javascript:alert(1)[x] <html_inline <b>>hi<html_inline </b>>'],
  ['[Docs]: www.a.com', '[Docs]: link http://www.a.com[www.a.com]'],
  ['Links:\n\n[Docs]: www.a.com', 'Links:[Docs]: link http://www.a.com[www.a.com]'],
  ['[Docs][1]\n\n[1]: /a', 'link /a[Docs]'],
  ['Ready\n\n[//]: # (draft)\n[note]: <> (draft)', 'Ready'],
  ['[//]: # (draft)\n[Docs]: www.a.com\n[//]: # (draft)', '[Docs]: link http://www.a.com[www.a.com]'],
  ['[a]: #(1)\n\nSteps:\n[1]: #\n\n[b]: /b', '[a]: #(1)Steps:<soft_break>[1]: #[b]: /b'],
  ['*️⃣*️⃣', '*️⃣*️⃣'],
  ['main.py a:b http:// www. x://.', 'main.py a:b http:// www. x://.'],
])('%s is read as %s', (text, tree) => expect(inline(text)).toBe(tree));

test.each([
  ['Go to https://a.example/_x_/@ann?q=~b#tag.', 'https://a.example/_x_/@ann?q=~b#tag'],
  ['(see https://a.example/Pi_(film))', 'https://a.example/Pi_(film)'],
  ['**ms-settings://display**', 'ms-settings://display'],
  ['见https://a.example。好', 'https://a.example'],
  ['_WWW.a.example/b_', 'http://WWW.a.example/b'],
  ['write to ann_lee+x@mail.a.example.', 'mailto:ann_lee+x@mail.a.example'],
  ['tel:+49123, then', 'tel:+49123'],
  ['انظر https://a.example/b، ثم', 'https://a.example/b'],
  ['کیا www.a.example؟', 'http://www.a.example'],
  ['देखें https://a.example/b।', 'https://a.example/b'],
  ['„https://a.example/b“', 'https://a.example/b'],
  ["https://a.example'a gir", 'https://a.example'],
  ['“https://a.example/b”’dan, oku', 'https://a.example/b'],
  ["https://a.example/McDonald's", "https://a.example/McDonald's"],
  ['באתר ב-www.a.example', 'http://www.a.example'],
  ['כתבו ל-ann@a.example', 'mailto:ann@a.example'],
  ['https://a.example/b?c=1をご覧ください', 'https://a.example/b?c=1'],
  ['www.a.example/で、', 'http://www.a.example/'],
  ['https://a.example/wiki/すしの資料2027年度.pdf', 'https://a.example/wiki/すしの資料2027年度.pdf'],
  ['https://a.example/b를 보세요', 'https://a.example/b'],
  ['資料はhttps://a.example/b/c/を見てください', 'https://a.example/b/c/'],
  ['https://a.example/b/c/를 보세요', 'https://a.example/b/c/'],
  ['https://a.example/b까지', 'https://a.example/b'],
  ['https://a.example/b2에서도, ', 'https://a.example/b2'],
  ['www.a.example인데요?', 'http://www.a.example'],
  ['https://a.example/b에요.', 'https://a.example/b'],
  ['https://a.example/2027년에', 'https://a.example/2027년에'],
  ['https://a.example/w/2027가을', 'https://a.example/w/2027가을'],
  ['https://a.example/w/K리그', 'https://a.example/w/K리그'],
  ['https://a.example/w/은하', 'https://a.example/w/은하'],
  ['https://a.example/w/만', 'https://a.example/w/만'],
])('the bare address in %s leads to %s', (text, destination) => {
  expect([...inline(text).matchAll(/link (\S+?)\[/g)].map(([, to]) => to)).toEqual([destination]);
});

test.each([
  ['![a](p.png =200x50)', { width: 200, height: 50 }],
  ['![a](p.png =200x "title")', { width: 200 }],
  ['![a](<p.png> =x50)', { height: 50 }],
  ['![a](p.png) =1x1', undefined],
])('the image %s has the size %o', (text, size) => {
  expect(parseMarkdown(text).firstChild?.firstChild?.fields).toEqual({ destination: 'p.png', size });
});

test('plain words are read as the parser reads them', () => {
  const pieces = ['Hi', 'x', '1', '你', 'www', "'", ' ', '.', ':', ';', 'o', '-'];
  const longer = (texts: string[]) => texts.flatMap((text) => pieces.map((piece) => text + piece));
  const texts = longer(longer(longer(longer(['']))));
  const readByParser = (text: string) => inline(`\n${text}`);
  expect(texts.filter((text) => inline(text) !== readByParser(text))).toEqual([]);
});

test('a table has a header row, and cells that know their side', () => {
  const rows = parseMarkdown('a|b\n:-:|-\n1|2').firstChild?.children ?? [];
  expect(rows.map(({ fields }) => fields.isHeader)).toEqual([true, false]);
  expect(rows[1]?.children.map(({ fields }) => fields.align)).toEqual(['center', undefined]);
});

test.each([`${'>'.repeat(100)} lost`, `${'*'.repeat(300)}deep${'*'.repeat(300)}`])(
  'a text that is nested too deeply fails, and isn’t shown in part',
  (text) => expect(() => parseMarkdown(text)).toThrow('nested too deeply'),
);

test('a text is parsed once while it is in use, and forgotten after many others', () => {
  const [used, unused] = [parseMarkdown('used'), parseMarkdown('unused')];
  for (let count = 0; count < 5000; count++) {
    parseMarkdown(`other ${count}`);
    if (count % 100 === 0) parseMarkdown('used');
  }
  expect(parseMarkdown('used')).toBe(used);
  expect(parseMarkdown('unused')).not.toBe(unused);
});

test('no text takes a second of the processor’s time', { timeout: 120_000 }, () => {
  const slow = HOSTILE_TEXTS.filter(([, text]) => {
    const start = process.cpuUsage();
    namesIn([`@a\n\n${text}`]);
    return process.cpuUsage(start).user > 1_000_000;
  });
  expect(slow.map(([name]) => name)).toEqual([]);
});

const examples: { markdown: string; html: string; number: number }[] = createRequire(import.meta.url)(
  'commonmark-spec',
).tests;

/** They define a link that isn't there. CommonMark shows nothing of that, and so nothing of somebody's "[Ann]: hi". */
const SHOWN_HERE = [207, 208, 210, 317, 536, 537, 538, 545, 563, 567, 592];

test('the tree holds all that the examples of CommonMark show', () => {
  const withTabs = (text: string) => text.replaceAll('→', '\t');
  const differing = examples.filter(
    ({ markdown, html }) => comparable(toHtml(parseMarkdown(withTabs(markdown)))) !== comparable(withTabs(html)),
  );
  expect(examples.length).toBeGreaterThan(600);
  expect(differing.map(({ number }) => number)).toEqual(SHOWN_HERE);
});

/** The HTML without what the tree doesn't keep: titles, whether a list is tight, and how an address is encoded. */
const comparable = (html: string) =>
  html
    .replace(/ title="[^"]*"|<\/?p>|\n/g, '')
    .replace(/(?:href|src)="[^"]*"/g, (address) => address.replace(/(?:%[\dA-F]{2})+/g, decodeURIComponent))
    .replaceAll('&quot;', '"');

const escaped = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('"', '&quot;');

const wordsOf = (node: MarkdownNode): string => node.literal + node.children.map(wordsOf).join('');

function toHtml(node: MarkdownNode): string {
  const { destination = '', isBare, language, level, start } = node.fields;
  const inner = node.children.map(toHtml).join('');
  const tag = (name: string, attributes = '', content = inner) => `<${name}${attributes}>${content}</${name}>`;
  const languageClass = language ? ` class="language-${language.split(' ')[0]}"` : '';
  const html: Partial<Record<MarkdownNode['kind'], string>> = {
    document: inner,
    paragraph: inner,
    heading: tag(`h${level}`),
    list: start === undefined ? tag('ul') : tag('ol', start === 1 ? '' : ` start="${start}"`),
    item: tag('li'),
    block_quote: tag('blockquote'),
    code_block: tag('pre', '', tag('code', languageClass, escaped(node.literal))),
    code: tag('code', '', escaped(node.literal)),
    html_block: node.literal,
    html_inline: node.literal,
    thematic_break: '<hr />',
    hard_break: '<br />',
    emph: tag('em'),
    strong: tag('strong'),
    link: isBare ? inner : tag('a', ` href="${escaped(destination)}"`),
    image: `<img src="${escaped(destination)}" alt="${escaped(wordsOf(node))}" />`,
  };
  return html[node.kind] ?? escaped(node.literal);
}

test('names at the beginning of an endless text are found, those far down aren’t', () => {
  expect(namesIn([`@ann ${'a '.repeat(100_000)} @bob`]).mentions).toEqual(['ann']);
});
