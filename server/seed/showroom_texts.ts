/*
 * Holds the longer texts of the showroom and two of its cards, all built once when the module
 * loads. `lines` makes each string one line of Markdown, and an empty string gives the blank line
 * that separates blocks. The wide table and the long message are computed from small parts,
 * without clock or chance, so they come out the same each time.
 */
import type { MessageAttachment } from '@/types/integration';

const lines = (...all: string[]) => all.join('\n');

export const HEADER = 'Look, and **do** touch';
export const PURPOSE = 'A post of every kind';

export const EMPHASIS = lines(
  'Text can be **bold**, *italic*, ***both***, ~~struck out~~ or `code`.',
  'A new line stays a new line, and <b>hi</b> shows as typed.',
);

/**
 * `nobody` has to stay out of the people table, or the sample of an unknown name is lost.
 */
export const MENTIONS = lines(
  'People: @ann, @zoe. The group @builders, and @nobody, who isn’t here.',
  'Channels: ~town-square, ~tide-tables, which few are in, and ~nosuch. A tag: #regatta',
);

export const LINKS = lines(
  'Links: [with a text](https://example.com/tides), www.example.com and office@example.com.',
  'One [into the app](/harbour/channels/boats), and one that [must not open](javascript:alert(1)).',
);

/**
 * The empty line above `---` is needed: right below text, Markdown would take the dashes as
 * marking that text as a heading.
 */
export const HEADINGS = lines(
  '# Harbour rules',
  '## On the water',
  '### At night',
  'Show your lights.',
  '',
  '---',
  '',
  'Thank you.',
);

/**
 * Three spaces put the inner items under the text of `2. `, which makes them a nested list.
 */
export const LISTS = lines(
  '1. Sand the hull',
  '2. Paint it',
  '   - twice below the waterline',
  '   - once above',
  '3. Launch',
  '',
  '- [x] Brushes',
  '- [ ] Paint',
);

/**
 * Without the empty line, "True." would count as a further line of the inner quote.
 */
export const QUOTE = lines(
  '> The sea, once it casts its spell, holds one for **ever**.',
  '> > And so does mud.',
  '',
  'True.',
);

/**
 * The sample adds up if followed: three hours give 1 + 2 + 3 = 6 twelfths, so the tide stands at
 * 0.4 + 3.4 / 2 = 2.1.
 */
export const CODE = lines(
  '```js',
  '// The height of the tide, by the rule of twelfths.',
  'const TWELFTHS = [1, 2, 3, 3, 2, 1];',
  '',
  'export function heightAfter(hours, low, high) {',
  '  if (hours < 0 || hours > 6) {',
  "    throw new RangeError('The flood lasts six hours');",
  '  }',
  '  const risen = TWELFTHS',
  '    .slice(0, hours)',
  '    .reduce((sum, part) => sum + part, 0);',
  '  return low + ((high - low) * risen) / 12;',
  '}',
  '',
  'console.log(heightAfter(3, 0.4, 3.8));',
  '```',
);

export const PLAIN_CODE = lines('Without a language:', '```', 'F7   6 A   light 3', 'F8  10 A   light 4', '```');

/**
 * Backslashes are doubled for the string literal; the message holds `\sqrt`.
 */
export const FORMULAS = lines(
  'Hull speed is $v = 2.43\\sqrt{L}$, and a wave in water of depth $h$ travels at',
  '```latex',
  'c = \\sqrt{\\frac{g\\lambda}{2\\pi} \\tanh\\frac{2\\pi h}{\\lambda}}',
  '```',
);

/**
 * The colons align the columns left, centre and right.
 */
export const SMALL_TABLE = lines(
  '| Class | Start | Boats |',
  '|:--|:-:|--:|',
  '| **Dinghies** | 10:00 | 23 |',
  '| Keelboats :sailboat: | 12:30 | 11 |',
);

/**
 * Counts from 0 to 9. Column 0 holds the labels, and `slice(1)` leaves days 1 to 9 below the
 * heading row.
 */
const TEN = Array.from({ length: 10 }, (_, at) => at);
const tableRow = (cell: (column: number) => string) => `| ${TEN.map(cell).join(' | ')} |`;
/**
 * Stays between 2.0 and 4.0 m; day 1 at pier 3 gives 3 + sin 2, shown as `3.9 m`.
 */
const depth = (day: number, pier: number) => `${(3 + Math.sin(day + pier / 3)).toFixed(1)} m`;

/** A table with ten columns and ten rows. */
export const BIG_TABLE = lines(
  tableRow((pier) => (pier ? `Pier ${pier}` : 'Day')),
  tableRow(() => '--'),
  ...TEN.slice(1).map((day) => tableRow((pier) => (pier ? depth(day, pier) : `May ${day}`))),
);

/**
 * `LONG` starts one entry later each day and puts the skipped ones at the end, so Tuesday begins
 * with the ferry and closes with the lamp.
 */
const WATCH = [
  'Lit the lamp and wound the clockwork.',
  'The ferry passed, on time for once.',
  'Fog from the west. Started the horn.',
  'Two seals on the lower steps.',
  'Fog lifted. Stopped the horn, made tea.',
  'A yacht asked the way in. Talked her past the bar.',
  'Cleaned the lens.',
];

/** Higher than any phone shows at once. */
export const LONG = ['Monday', 'Tuesday', 'Wednesday']
  .map((day, at) => lines(`**${day}**`, ...WATCH.slice(at), ...WATCH.slice(0, at)))
  .join('\n\n');

export const WEATHER_CARD: MessageAttachment = {
  color: 'good',
  title: 'Fair weather',
  fields: [
    { title: 'Wind', value: 'SW 4', short: true },
    { title: 'Pressure', value: '1018 hPa', short: true },
    { title: 'Sight', value: '**12** miles', short: true },
  ],
  actions: [{ id: 'refresh', name: 'Refresh', type: 'button' }],
};

/**
 * Each control shows another variant. `default_option` must equal the `value` of an option:
 * `pier-2` selects "Pier 2".
 */
export const CONTROLS_CARD: MessageAttachment = {
  color: 'danger',
  text: 'Buttons and menus. The *Marigold* asks for a berth.',
  actions: [
    { id: 'welcome', name: 'Welcome :wave:', style: 'primary', cookie: 'marigold' },
    { id: 'wait', name: 'Wait', style: '#8a4fd0' },
    { id: 'full', name: 'No room', disabled: true },
    {
      id: 'pier',
      name: 'Choose a pier…',
      type: 'select',
      options: [1, 2, 3].map((pier) => ({ text: `Pier ${pier}`, value: `pier-${pier}` })),
      default_option: 'pier-2',
    },
    { id: 'tell', name: 'Tell a channel…', type: 'select', data_source: 'channels' },
  ],
};
