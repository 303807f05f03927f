/*
 * Checks where the words of mixed Persian and English texts stand from left to right. The tests
 * render a component, mostly within the frame of a test server that is opened before each test and
 * closed after it, then take the places of words with `leftOf`, where a greater number is further
 * to the right. Some compare two words with each other, some compare a word with the width around
 * it. Where `expect.poll` is used, the measuring is repeated until the condition holds or the time
 * is up.
 */
import { Text, View } from 'react-native';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { FormattedText } from '@/components/formatted/FormattedText';
import { MarkdownView } from '@/components/markdown/MarkdownView';
import { OptionItem } from '@/components/option/OptionItem';
import { leftOf } from '@/components/testing/left_of';
import { openTestServer } from '@/components/testing/test_server';
import { UserItemView } from '@/components/user/UserItemView';
import { apiUser } from '@/database/testing/test_records';
import { LocaleProvider } from '@/hooks/user_locale';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { FOREIGN_WORDS } from '@/utils/text/testing/foreign_words';
import { glyphCharacter } from '@/utils/theme/icon_font';

let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  server = await openTestServer();
});
afterEach(() => server.close());

// After the text, each row names the word expected on the left, then the one on its right. In a
// Persian sentence that is the reverse of the reading order: `توسط` is read before `Ann` and so
// stands to its right. Code runs from left to right even if its words are Persian, so `نام` stands
// left of `علی`, and a mention keeps its `@` to the left of the name.
test.each([
  [
    'a text that begins with an icon',
    <Text key="">
      <GlimmarkIcon name="globe" /> توسط Ann ایجاد شد
    </Text>,
    'Ann',
    'توسط',
  ],
  [
    'a mention in a message',
    <MarkdownView key="" baseTextStyle={{}} location="" value="کاربر @ann پیوست" />,
    '@',
    'ann',
  ],
  [
    'an address in a message',
    <MarkdownView key="" baseTextStyle={{}} value="نشانی https://fa.example/خانه" />,
    'fa',
    'خانه',
  ],
  [
    'the end of a Persian link in an English message',
    <MarkdownView key="" baseTextStyle={{}} value="See [یک!](//a.b) again" />,
    '!',
    'یک',
  ],
  ['a name in code', <MarkdownView key="" baseTextStyle={{}} value={'```json\n{"نام": "علی"}\n```'} />, 'نام', 'علی'],
  ['a mention in a text of the app', <FormattedText key="" id="channel_info.ignore_mentions" />, '@all', 'all'],
  [
    'a name in a text of the app',
    <FormattedText key="" id="msg_typing.isTyping" values={{ user: 'Ann' }} />,
    'در',
    'Ann',
  ],
])('%s stands in the right order', async (_, text, first, second) => {
  // The locale is Persian for the English message as well, so its row shows that a message can
  // differ from the direction of the app. For the rows with an `id`, the locale decides the
  // language of the text: `در` is part of the translation.
  const { container } = await render(server.frame(<LocaleProvider locale="fa">{text}</LocaleProvider>));
  await expect.poll(() => leftOf(container, second) - leftOf(container, first)).toBeGreaterThan(0);
});

// Each row has the Markdown, then what is expected on the left and on the right. The first and the
// last row belong together: "Two" has its number on the right since its list begins in Persian,
// and "یک" has it on the left since its list begins in English. A mention or an English link at
// the beginning doesn't move the mark to the left.
test.each([
  ['a Persian list', '1. یک\n2. Two', 'Two', '2'],
  ['a list in another one', '- یک\n  - Two', 'Two', '◦'],
  ['a list of tasks', '- [x] یک', 'یک', '•'],
  ['a list that begins with a mention', '- @ann یک', 'ann', '•'],
  ['a quote', '> یک', 'یک', glyphCharacter('format-quote-open')],
  ['a quote that begins with an English link', '> [Two](//a.b) یک', 'Two', glyphCharacter('format-quote-open')],
  ['an English list', '1. One\n2. یک', '2', 'یک'],
])('%s has its marks beside the text', async (_, value, left, right) => {
  const { container } = await render(server.frame(<MarkdownView baseTextStyle={{}} value={value} />));
  const distance = leftOf(container, right) - leftOf(container, left);
  expect(distance).toBeGreaterThan(0);
  // The lower limit finds a mark on the wrong side of its text, this one finds a mark that stayed
  // at the far edge. Left edges are measured, so the width of the left word counts too.
  expect(distance).toBeLessThan(60);
});

test('a message that is only a Persian link stands on the right', async () => {
  const message = <MarkdownView baseTextStyle={{}} value="[یک](//a.b)" />;
  const { container } = await render(server.frame(<View style={{ width: 300 }}>{message}</View>));
  // In a width of 300, a left edge beyond 200 leaves the word only the last third. No locale is
  // set here, so the side has to follow from the message.
  await expect.poll(() => leftOf(container, 'یک')).toBeGreaterThan(200);
});

test('the first column of a Persian table stands on the right', async () => {
  const table = 'یک|دو|Three\n-|-|-';
  const { container } = await render(server.frame(<MarkdownView baseTextStyle={{}} value={table} />));
  // The words are in the order expected from left to right, the reverse of the columns in the
  // Markdown. The places must therefore be ascending already, and sorting a copy must change
  // nothing.
  const places = ['Three', 'دو', 'یک'].map((word) => leftOf(container, word));
  expect(places).toEqual(places.toSorted((one, other) => one - other));
  // The order would also be right in a table at the left edge, so the first column must begin in
  // the last fifth of the width.
  expect(leftOf(container, 'یک')).toBeGreaterThan(container.clientWidth * 0.8);
});

test('all labels of a Persian list stand on the right', async () => {
  const { container } = await render(
    <LocaleProvider locale="fa">
      <OptionItem label="اعلان‌ها" />
      <OptionItem label="Ann" />
    </LocaleProvider>,
  );
  // Only the English label is measured, as its own letters would draw it to the left.
  await expect.poll(() => leftOf(container, 'Ann')).toBeGreaterThan(container.clientWidth / 2);
});

const { name, typedName } = FOREIGN_WORDS.tehran;

test.each([
  ['a sentence', <FormattedText key="" id="msg_typing.isTyping" values={{ user: name }} />, 'is'],
  [
    'a list of people',
    <UserItemView
      key=""
      currentUserId=""
      user={apiUser('dan', { nickname: name })}
      teammateNameDisplay="nickname_full_name"
      isCustomStatusEnabled={false}
      hideGuestTags
    />,
    '@',
  ],
])('a Persian name stands in front in %s, at the left', async (_, text, next) => {
  const { container } = await render(server.frame(<View style={{ width: 300 }}>{text}</View>));
  await expect.poll(() => leftOf(container, next) - leftOf(container, typedName)).toBeGreaterThan(0);
  // The upper limit makes sure that the whole line begins at the left. The order alone would also
  // hold for a line at the right edge.
  expect(leftOf(container, next)).toBeLessThan(200);
});
