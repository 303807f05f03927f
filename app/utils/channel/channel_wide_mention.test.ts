import { expect, test } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import { buildChannelWideMentionMessage, textContainsAtAllAtChannel, textContainsAtHere } from './channel_wide_mention';

// A lone backtick opens no code, and a fence line with text after it, like the last "~~~ js",
// doesn't close a block.
test.each([
  ['hi @channel.', true],
  ['@ALL', true],
  ['so, __@all_', true],
  ['@allé', true],
  ['@channels', false],
  ['@channel.x', false],
  ['@channel-1', false],
  ['me@all', false],
  ['me_@channel', false],
  ['@here', false],
  ['`@all`', false],
  ['`@all` and @all', true],
  ['``a ` @all``', false],
  ['a ` and @all', true],
  ['```\n@all\n```\nyes', false],
  ['see\n~~~ js\n@all ` \n~~~\nand `this`', false],
  ['~~~ js\n@all\n~~~ js', true],
])('%j calls the whole channel: %s', (text, expected) => {
  expect(textContainsAtAllAtChannel(text)).toBe(expected);
  expect(textContainsAtHere(text.replace(/@(channel|all)/gi, '@here'))).toBe(expected || text === '@here');
});

test.each(['`'.repeat(40_000), '` `` '.repeat(20_000), '~~~ a\n'.repeat(20_000), `~~~${' '.repeat(60_000)}a b`])(
  'a long message takes less than a second of the processor’s time (%#)',
  (text) => {
    const start = process.cpuUsage();
    expect(textContainsAtAllAtChannel(`${text}\n@all`)).toBe(true);
    // Microseconds of processor time, so waiting for other processes doesn't count.
    expect(process.cpuUsage(start).user).toBeLessThan(1_000_000);
  },
);

// The sender is left out: 11 members give 10 people. 0 time zones selects the text without them.
test.each([
  [2, 0, false, 'By using @all or @channel you are about to send notifications to 1 person. Are'],
  [11, 3, false, 'send notifications to 10 people in 3 timezones. Are'],
  [11, 0, true, 'By using @here you are about to send notifications to up to 10 people. Are'],
  [2, 1, true, 'send notifications up to 1 person in 1 timezone. Are'],
])('%i members in %i time zones, online only: %s', (members, timezones, atHere, text) =>
  expect(buildChannelWideMentionMessage(getIntlShape('en'), members, { timezones, atHere })).toContain(text),
);
