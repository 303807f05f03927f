/*
 * Feeds whole command texts through matchBinding and then parseForm, against one small tree of
 * bindings, and checks what the parse holds afterwards. The first table covers finished commands
 * and their values, the second covers failures and their messages, and the third covers the state
 * and token at which autocomplete mode stops. The last test sends pseudo-random texts through both
 * modes to catch endless loops and internal errors. They share one helper, which keeps both calls
 * in the same mode.
 */
import { expect, test } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import type { AppBinding, AppField } from '@/types/app';
import { ParsedCommand } from './parsed_command';

const intl = getIntlShape();
const submit = { path: '/go' };
/**
 * A form without a submit call is fetched through this stub, so of the commands below just /far
 * ends in this error.
 */
const forms = { getSubmittableForm: async () => ({ error: 'The app is asleep.' }) };

const field = (label: string, more?: AppField): AppField => ({ name: label, label, type: 'text', ...more });

/**
 * City is the one field with a position, so a word without a flag goes to it. The fields fee and
 * unlabelled are here to be refused as flags.
 */
const FIELDS = [
  field('city', { position: 1 }),
  field('days'),
  field('loud', { type: 'bool' }),
  field('tags', { type: 'static_select', multiselect: true }),
  field('fee', { readonly: true }),
  { name: 'unlabelled', type: 'text' },
];

/**
 * In echo, position -1 makes rest take the remaining text as it stands, later flags and blanks
 * included. Weather has subcommands but no form, so stopping at it is an error.
 */
const COMMANDS: AppBinding[] = [
  { label: 'cmd', form: { submit, fields: FIELDS } },
  { label: 'echo', form: { submit, fields: [field('rest', { position: -1 }), field('on', { type: 'bool' })] } },
  { label: 'Weather', bindings: [{ label: 'now', submit }] },
  { label: '/ping', submit },
  { label: 'far', form: { source: submit } },
];

async function parse(text: string, { autocompleteMode = false }: { autocompleteMode?: boolean } = {}) {
  const parsed = await new ParsedCommand(text, forms, intl).matchBinding(COMMANDS, { autocompleteMode });
  return parsed.parseForm(autocompleteMode);
}

// Inside double quotes a backslash is dropped and the next character is kept, while inside
// backticks it is an ordinary character.
test.each([
  ['/WEATHER \tNow', {}],
  ['/ping', {}],
  ['/cmd london --days=3', { city: 'london', days: '3' }],
  ['/cmd -DAYS 3 --days = 4', { days: '4' }],
  ['/cmd \u2014days 3 😀', { days: '3', city: '😀' }],
  ['/cmd --days', { days: '' }],
  ['/cmd --loud', { loud: 'true' }],
  ['/cmd --loud false', { loud: 'false' }],
  ['/cmd --loud --days 3', { loud: 'true', days: '3' }],
  ['/cmd --loud True', { loud: 'true', city: 'True' }],
  ['/cmd "new \\york"--days `"a\\b"`', { city: 'new york', days: '"a\\b"' }],
  ['/cmd --tags [ a, "b c" ,`d`] x', { tags: ['a', 'b c', 'd'], city: 'x' }],
  ['/cmd "Sea \\"Swallow\\"" --days "\\\\"', { city: 'Sea "Swallow"', days: '\\' }],
  ['/cmd “new york” --days „3“', { city: 'new york', days: '3' }],
  ['/cmd "a “b” c" --tags [“d e”,]', { city: 'a “b” c', tags: ['d e'] }],
  ['/cmd --tags [a] --tags []', { tags: [] }],
  ['/cmd --tags [a', { tags: ['a'] }],
  ['/cmd --tags a', { tags: 'a' }],
  ['/echo --on hello  --world ', { on: 'true', rest: 'hello  --world ' }],
])('%s gives %j', async (text, values) => {
  const parsed = await parse(text);
  expect([parsed.error, Object.fromEntries(parsed.values)]).toEqual(['', values]);
});

test.each([
  ['cmd', 'Command must start with a `/`.'],
  ['/nosuch a', '`/nosuch a`: No matching command found in this workspace.'],
  ['/weather later', 'You must select a subcommand.'],
  ['/far', 'The app is asleep.'],
  ['/ping x', 'Unable to identify argument.'],
  ['/echo --rest a b', 'Unable to identify argument.'],
  ['/cmd ---days 3', 'Command does not accept flag `-days`.'],
  ['/cmd --fee 0', 'Command does not accept flag `fee`.'],
  ['/cmd --unlabelled 0', 'Command does not accept flag `unlabelled`.'],
  ['/cmd --days == 3', 'Multiple `=` signs are not allowed.'],
  ['/cmd --days [3]', 'Unexpected list opening.'],
  ['/cmd ""', 'Empty values are not allowed.'],
  ['/cmd "a', 'Matching double quote expected before end of input.'],
  ['/cmd --tags [`a', 'Matching tick quote expected before end of input.'],
  ['/cmd --tags [a ', 'Expected list closing token.'],
  ['/cmd --tags [,a]', 'Unexpected comma.'],
  ['/cmd --tags [a b]', 'Unexpected character.'],
])('%s fails: %s', async (text, error) => {
  expect(await parse(text)).toMatchObject({ state: 'Error', error });
});

// The number is an index into the whole text, slash included: in "/cmd --da" the flag's name
// begins at 7. For a quoted value it is the index of the opening quote, because a completion
// brings its own quotes.
test.each([
  ['/nosuch a', 'EndCommand', 'nosuch', 1],
  ['/weather ', 'Command', '', 9],
  ['/cmd --da', 'Flag', 'da', 7],
  ['/cmd --days ', 'FlagValueSeparator', '', 12],
  ['/cmd --loud tr', 'EndValue', 'tr', 12],
  ['/cmd "new y', 'QuotedValue', 'new y', 5],
  ['/cmd --tags [a, b', 'MultiselectEndValue', 'b', 16],
])('while %s is typed, the parse stops in %s', async (text, state, incomplete, incompleteStart) => {
  expect(await parse(text, { autocompleteMode: true })).toMatchObject({ state, incomplete, incompleteStart });
});

test('no text makes the parse loop, or reach a state that can’t be', async () => {
  const pieces = [...' \t-\u2014="“”`\\[],a', ' ', '--loud', '--tags', '--days', '--on', 'true', '😀'];
  let seed = 1;
  const draw = () => {
    // The fixed seed gives the same texts in each run. The product stays below 2^53, so the
    // remainder is exact.
    seed = (seed * 48271) % 2147483647;
    return pieces[seed % pieces.length];
  };
  for (let round = 0; round < 10_000; round++) {
    // The divisors 3, 13 and 2 share no factor, so 78 rounds combine both commands with each
    // length from 0 to 12 in both modes.
    const text = `/${round % 3 ? 'cmd' : 'echo'} ${Array.from({ length: round % 13 }, draw).join('')}`;
    const { error } = await parse(text, { autocompleteMode: round % 2 === 0 });
    // Syntax errors are normal for such texts, so they pass. An endless loop would show as a test
    // that doesn't finish.
    if (/Unreachable|Field/.test(error)) expect.fail(`${text}: ${error}`);
  }
});
