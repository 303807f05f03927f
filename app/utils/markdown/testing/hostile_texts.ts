const LENGTH = 16_000;
const fill = (piece: string, length = LENGTH) => piece.repeat(length / piece.length);
const half = (piece: string) => fill(piece, LENGTH / 2);

const FLOODS = [
  ...[
    '*a* ',
    '*a',
    '_a ',
    '[',
    '![',
    '[a](',
    '![a](b =1',
    '[a](b)',
    '![](b)',
    '`a` ',
    '<a ',
    '<a>',
    '<!--',
    '&a',
    '\\',
  ],
  ...[
    '@a ',
    '@b ',
    '@',
    '_',
    '_@a_ ',
    '~a ',
    '#abc ',
    ':a: ',
    ':) ',
    ':x:',
    '$a$ ',
    '$a ',
    '$\\',
    'a://b ',
    'a.',
    'a@a.',
  ],
  ...[
    'www.',
    'a ',
    'a\n',
    'a\n\n',
    '- a\n',
    '-\n',
    '1. a\n',
    '- [x] a\n',
    '>\n\n',
    '# a\n',
    '---\n',
    '```\n',
    '~~~a\n~~~\n',
  ],
  ...['```latex\na\n```\n', 'a|b\n-|-\n\n', `${'- '.repeat(48)}a\n`, `${'>'.repeat(97)}a\n\n`],
];

/** Messages of full length that are slow to parse or draw, each with a name. */
export const HOSTILE_TEXTS = Object.entries({
  ...Object.fromEntries(FLOODS.map((piece) => [JSON.stringify(piece.slice(0, 16)), fill(piece)])),
  'one long name': `@a${half('_')} ~a${half('-')}`,
  'one long name with an inner end': `@a${fill('_.')}a`,
  'closing brackets after an address': `a://b${fill(')')}`,
  'words in deep emphasis': `${'**'.repeat(90)}${fill('a `b` ')}c${'**'.repeat(90)}`,
  'a wide table': `${'|a'.repeat(2000)}\n${'|-'.repeat(2000)}\n${half('a\n')}`,
  'a long table': `a|b\n-|-\n${fill('a|b\n')}`,
});
