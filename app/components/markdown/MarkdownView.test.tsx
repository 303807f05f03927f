/*
 * Renders Markdown in a browser and checks the text, the computed styles and what presses set off.
 * Most tests go through `show`, which draws a `MarkdownView` inside a fixed scope of users, groups
 * and channels, so that no database is read for names. `Markdown` itself, which does read them,
 * has a test of its own against the test server. Navigation, sheets and the clipboard are mocked
 * or spied on, and each test starts with fresh mocks and a new server.
 */
import { useManagedConfig } from '@platform/device/managed_config';
import { Clipboard } from '@platform/media/clipboard';
import type { ReactNode } from 'react';
import { Alert, DeviceEventEmitter, Linking, Pressable } from 'react-native';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openMentionedChannel } from '@/actions/remote/channel_mention';
import { handleDeepLink } from '@/actions/remote/deep_link';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { Navigation, Preferences } from '@/constants';
import { apiUser } from '@/database/testing/test_records';
import { bottomSheet, dismissBottomSheet, openAsBottomSheet } from '@/navigation/navigation';
import { showSnackBar } from '@/navigation/snack_bar';
import { typography } from '@/theme/typography';
import { JumboEmoji } from './JumboEmoji';
import { Markdown } from './Markdown';
import { MarkdownView } from './MarkdownView';
import type { MarkdownProps } from './markdown_props';
import { EMPTY_SCOPE, type MarkdownScope, MarkdownScopeContext } from './markdown_scope';
import { getMarkdownBlockStyles, getMarkdownTextStyles } from './markdown_styles';

// With `spy: true` a module keeps its real code and only records calls, until a test or
// `beforeEach` sets another result. The two modules with a factory are replaced entirely.
vi.mock('@platform/device/managed_config', { spy: true });
vi.mock('@/actions/remote/channel_mention', () => ({ openMentionedChannel: vi.fn() }));
vi.mock('@/actions/remote/deep_link', () => ({ handleDeepLink: vi.fn() }));
vi.mock('@/navigation/navigation', { spy: true });
vi.mock('@/navigation/snack_bar', { spy: true });

const theme = Preferences.THEMES.denim;
const looks = {
  baseTextStyle: typography('Body', 200),
  blockStyles: getMarkdownBlockStyles(theme),
  textStyles: getMarkdownTextStyles(theme),
};
/**
 * The entries overlap on purpose of the cases below: "ann" is both a user and a group, and the
 * user must win; "bob" has the current user's id; "cooks" is the one group without the current
 * user.
 */
const scope: MarkdownScope = {
  ...EMPTY_SCOPE,
  currentUserId: 'me',
  currentTeam: { id: 't1', name: 'harbour' },
  users: new Map([
    ['ann', { id: 'a', username: 'ann', displayName: 'Ann Lee' }],
    ['bob', { id: 'me', username: 'bob', displayName: 'Bob' }],
    ['ipek', { id: 'i', username: 'ipek', displayName: 'İpek Işık' }],
  ]),
  groups: new Map(['ann', 'crew', 'cooks'].map((name) => [name, { id: name, name, hasCurrentUser: name !== 'cooks' }])),
  channels: new Map([
    ['dev', { id: 'c1', name: 'dev', displayName: 'Development' }],
    ['izmir', { id: 'c2', name: 'izmir', displayName: 'İzmir Ofisi' }],
  ]),
};

let server: Awaited<ReturnType<typeof openTestServer>>;
/**
 * Declared outside `beforeEach` so that tests can set its answer and count its calls, although the
 * client it is put on is a new one each time.
 */
const getProfilesByUsernames = vi.fn();

beforeEach(async () => {
  server = await openTestServer();
  Object.assign(server.client, { getProfilesByUsernames, getGroups: async () => [] });
  getProfilesByUsernames.mockResolvedValue([]);
  // An empty configuration forbids nothing. `afterEach` resets the mocks, so this and the other
  // defaults must be set again before each test.
  vi.mocked(useManagedConfig).mockReturnValue({});
  // Nothing really opens: the tests read the arguments of these calls instead.
  for (const open of [bottomSheet, openAsBottomSheet, showSnackBar]) vi.mocked(open).mockResolvedValue();
});
afterEach(async () => {
  await server.close();
  vi.resetAllMocks();
  vi.restoreAllMocks();
});

const inScope = (children: ReactNode, changes?: Partial<MarkdownScope>) =>
  server.frame(<MarkdownScopeContext value={{ ...scope, ...changes }}>{children}</MarkdownScopeContext>);
const show = (value: string, props?: MarkdownProps, changes?: Partial<MarkdownScope>) =>
  render(inScope(<MarkdownView {...looks} {...props} value={value} />, changes));
/**
 * `element()` throws if several elements match, so the text must occur as a whole in just one.
 */
const styleOf = (text: string) => getComputedStyle(page.getByText(text, { exact: true }).element());
const link = () => page.getByRole('link');
/**
 * Keeps the button down for a second, which counts as a long press.
 */
const hold = () => userEvent.click(link(), { delay: 1000 });

// Numbers go on from the first one, so "9." and "1." read 9 and 10. "~dev" shows that a stored
// channel wins over the one sent with the post, whose name would be "Old". Disabled quotes, code
// and tables vanish with their content, which leaves "a". The edited mark gets its space after a
// paragraph's text but not after a list.
test.each<[string, MarkdownProps, string]>([
  ['<b>hi</b> &amp;\nbye :) :nosuch:', {}, '<b>hi</b> &\nbye 🙂 :nosuch:'],
  ['9. a\n1. b\n   - c\n     - d', {}, '9.a10.b◦c•d'],
  ['@Ann. @ann.. @crew. @all-hands @nobody', {}, '@Ann Lee. @ann.. @crew. @all-hands @nobody'],
  ['@all. @dev-all @sales.all, @not-here', {}, '@all. @dev-all @sales.all, @not-here'],
  ['~dev_ ~Dev. ~Nosuch ~constructor', {}, '~Development_ ~Development. ~Nosuch ~constructor'],
  ['@İpek, ~İzmir ~İZMİR', {}, '@İpek Işık, ~İzmir Ofisi ~İzmir Ofisi'],
  [
    '~far- ~dev',
    { channelMentions: { far: { display_name: 'Far\n\nOff' }, dev: { display_name: 'Old' } } },
    '~Far Off- ~Development',
  ],
  ['@ann ~dev', { disableAtMentions: true, disableChannelLink: true }, '@ann ~dev'],
  ['a\n> b\n```\nc\n```\n\nd|e\n-|-', { disableBlockQuote: true, disableCodeBlock: true, disableTables: true }, 'a'],
  ['text', { isEdited: true }, 'text (edited)'],
  ['- item', { isEdited: true }, '•item(edited)'],
  [`${'>'.repeat(100)} deep`, {}, 'An error occurred while parsing this text'],
])('%j with %j reads %j', async (value, props, text) => {
  expect((await show(value, props)).container.textContent).toBe(text);
});

test('styles add up, the inner one over the outer', async () => {
  await show('# Title [*slanted* **bold**](/to) #tag\n\nplain ~~gone `code`~~\n\nsecond');
  // Comparing with the hashtag's colour shows that the link's colour reaches nested text, without
  // fixing its value here.
  expect(styleOf('slanted')).toMatchObject({ fontSize: '28px', fontStyle: 'italic', color: styleOf('#tag').color });
  expect(styleOf('#tag').fontSize).toBe('28px');
  expect(styleOf('code')).toMatchObject({ textDecorationLine: 'line-through', fontSize: '16px', userSelect: 'none' });
  await expect.element(page.getByRole('heading', { level: 1 })).toHaveTextContent('Title slanted bold #tag');
});

test('no line ends with the sign of an East Asian name', async () => {
  const named = { id: 'c1', name: 'dev', displayName: '港の予定' };
  // The lines start with 0 to 11 characters before the hashtag, so the signs move along step by
  // step, and some come to stand where a line breaks.
  const lines = Array.from({ length: 12 }, (_, count) => `${'港'.repeat(count)}#港の天気 ~dev`);
  // The spacing gives a character its width also where no font has it.
  const baseTextStyle = { letterSpacing: 16, lineHeight: 40, width: 300 };
  await show(lines.join('\n\n'), { baseTextStyle }, { channels: new Map([['dev', named]]) });
  const heights = link().elements().map(heightOfStart);
  // 12 lines with a hashtag and a channel each make 24 links. Without this check an empty list
  // would pass, as its maximum is -Infinity.
  expect(heights).toHaveLength(24);
  // Lines are 40 px high, so a box that reaches from one into the next is at least that high.
  expect(Math.max(...heights)).toBeLessThan(40);
});

/** Of the box around the first two characters: that of one line, unless they stand in two. */
function heightOfStart(element: Element) {
  const range = document.createRange();
  const text = document.createTreeWalker(element, NodeFilter.SHOW_TEXT).nextNode() ?? element;
  // The first text node must hold at least two characters, the sign and the start of the name, or
  // `setEnd` throws.
  range.setStart(text, 0);
  range.setEnd(text, 2);
  return range.getBoundingClientRect().height;
}

// The setting is a string, so a mere check for truthiness would take "false" for a ban.
test.each([
  ['false', 'text'],
  ['true', 'none'],
])('with copying forbidden: %s, the selection in a table’s cell is "%s"', async (copyAndPasteProtection, selection) => {
  vi.mocked(useManagedConfig).mockReturnValue({ copyAndPasteProtection });
  await show('|cell|\n|-|');
  expect(styleOf('cell').userSelect).toBe(selection);
});

test('a short row of a table is filled up with empty cells', async () => {
  // The first pipe only opens the row, so "||1|" has the two cells "" and "1", and the third is
  // added. Header cells have another role and aren't counted.
  await show('a|b|c\n-|-|-\n||1|');
  expect(
    page
      .getByRole('cell')
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual(['', '1', '']);
});

test('without headings a heading is bold, and as large as other text', async () => {
  await show('# Title', { disableHeading: true });
  // 16px is the size of plain text here; a heading of level 1 would have 28px.
  expect(styleOf('Title')).toMatchObject({ fontSize: '16px', fontWeight: '600' });
});

test('a text follows its properties: links of a post that turns unsafe go, and new keys count', async () => {
  const value = '[click](https://a.example) ~dev #tag hello';
  const screen = await show(value);
  expect(link().elements()).toHaveLength(3);
  // The value stays the same, so anything kept from the first drawing must still give way to the
  // new properties.
  await screen.rerender(
    inScope(<MarkdownView {...looks} isUnsafeLinksPost mentionKeys={[{ key: 'hello' }]} value={value} />),
  );
  expect(link().elements()).toHaveLength(0);
  // The link shows its address instead of the label "click", and the channel its written name
  // instead of "Development".
  expect(screen.container.textContent).toBe('https://a.example ~dev #tag hello');
  expect(styleOf('hello').backgroundColor).not.toBe('rgba(0, 0, 0, 0)');
});

test.each<[MarkdownProps, string[]]>([
  [{}, ['@Bob', '@crew', '@Here']],
  [{ mentionKeys: [], disableAtChannelMentionHighlight: true }, ['@crew']],
  [{ mentionKeys: [{ key: '@channel' }, { key: 'joanne' }] }, ['@crew', '@Here']],
  [{ mentionKeys: [{ key: '@Ann' }] }, ['@Ann Lee', '@crew', '@Here']],
])('with %j the highlighted mentions are %j', async (props, expected) => {
  const { container } = await show('@ann @bob @crew @cooks @Here_ @allison', props);
  const highlighted = [...container.querySelectorAll('span')].filter(
    (span) => getComputedStyle(span).backgroundColor !== 'rgba(0, 0, 0, 0)',
  );
  expect(highlighted.map(({ textContent }) => textContent)).toEqual(expected);
});

test('a text that stands alone asks once for unknown names, and shows whom the server finds', async () => {
  getProfilesByUsernames.mockResolvedValue([apiUser('z', { username: 'zoe', first_name: 'Zoë', last_name: 'Ray' })]);
  await server.setConfig({ TeammateNameDisplay: 'full_name' });
  // Another `key` makes React discard the component and mount a new one, whose effect looks for
  // the unknown names again.
  const alone = (key: string) => server.frame(<Markdown key={key} value="@Zoe. @ghost" />);
  const screen = await render(alone('first'));
  await expect.poll(() => screen.container.textContent).toBe('@Zoë Ray. @ghost');
  const askedForGhost = () => getProfilesByUsernames.mock.calls.filter(([names]) => names.includes('ghost')).length;
  await expect.poll(askedForGhost).toBe(1);
  await screen.rerender(alone('again'));
  await expect.element(link()).toBeVisible();
  // A second request might be sent with a delay, so an immediate count would prove nothing.
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(askedForGhost()).toBe(1);
});

test('a few emoji are drawn large, the server’s own among them', async () => {
  const customEmojis = new Map([['pelican', 'e1']]);
  const jumbo = <JumboEmoji baseTextStyle={looks.baseTextStyle} isEdited value={'    :smile: 🎉\n:pelican:\n'} />;
  const { container } = await render(inScope(jumbo, { customEmojis, enableCustomEmoji: true }));
  // The four leading spaces are gone, as they would have made the line code. The pelican is an
  // image and adds no text, so only the line break before it remains.
  expect(container.textContent).toBe('😄 🎉\n (edited)');
  expect(['😄', '🎉', '(edited)'].map((text) => styleOf(text).fontSize)).toEqual(['50px', '50px', '16px']);
  expect(page.getByRole('img', { name: 'pelican' }).element().clientWidth).toBe(50);
});

test('the texts of links are normalised where the server wants it, if they are addresses', async () => {
  const { container } = await show('WWW.a.example HTTP://B.example [Note: this](/a)', {}, { normalizeLinks: true });
  expect(container.textContent).toBe('www.a.example http://b.example/ Note: this');
});

describe('a press', () => {
  // A path is first offered to the app, and opened outside under the server's address only if that
  // fails. A full address of another host goes outside directly, with its scheme in small letters
  // and its path unchanged.
  test.each([
    ['HTTPS://a.example/B', false, 'https://a.example/B'],
    ['/harbour/channels/dev', false, undefined],
    ['/harbour/channels/dev', true, `${SERVER}/harbour/channels/dev`],
  ])('on a link to %s, where the app fails: %s, opens outside: %s', async (href, error, outside) => {
    const openURL = vi.spyOn(Linking, 'openURL').mockResolvedValue();
    vi.mocked(handleDeepLink).mockResolvedValue({ error });
    await show(`[x](${href})`);
    // The second click of the pair must have no effect, so the calls below are counted for one
    // press.
    await userEvent.dblClick(link());
    expect(openURL.mock.calls.flat()).toEqual(outside ? [outside] : []);
    expect(handleDeepLink).toHaveBeenCalledTimes(href.startsWith('/') ? 1 : 0);
  });

  test('on a link that would run script opens nothing', async () => {
    const alert = vi.spyOn(Alert, 'alert').mockImplementation(() => {});
    const { container } = await show('[x](javascript:alert(1))');
    await userEvent.click(link());
    expect(alert).toHaveBeenCalledWith('Error', 'Unable to open the link.');
    // Without an `href` in the page, the browser has no address of its own to follow.
    expect(container.querySelector('[href]')).toBeNull();
  });

  test.each([false, true])(
    'on a mention opens the profile, but not in a search result (%s)',
    async (isSearchResult) => {
      const onPostPress = vi.fn();
      await show('@ann', { channelId: 'c1', isSearchResult, location: 'Channel', onPostPress });
      await userEvent.click(link());
      const profiles = vi.mocked(openAsBottomSheet).mock.calls.map(([{ props }]) => props);
      // `toMatchObject` compares the length of arrays too, so `[]` demands that no profile was
      // opened.
      expect(profiles).toMatchObject(isSearchResult ? [] : [{ userId: 'a', channelId: 'c1', location: 'Channel' }]);
      expect(onPostPress).toHaveBeenCalledTimes(isSearchResult ? 1 : 0);
    },
  );

  test('on a channel link opens the channel by the name under which it was found', async () => {
    await show('~far_', { channelMentions: { far: { display_name: 'Far' } } });
    await userEvent.click(link());
    // `slice(1)` leaves out the server's address. The name is "far" without the written "_", and
    // the missing `id` is undefined, which `toEqual` ignores.
    expect(vi.mocked(openMentionedChannel).mock.lastCall?.slice(1)).toEqual([
      't1',
      { channel: { name: 'far', displayName: 'Far' }, intl: expect.anything() },
    ]);
  });

  test('on a hashtag searches for it', async () => {
    const onRequest = vi.fn();
    const listener = DeviceEventEmitter.addListener(Navigation.NAVIGATE_TO_TAB, onRequest);
    // Removes the listener even if an expectation fails, so that it can't hear later tests.
    onTestFinished(() => listener.remove());
    await show('#release.');
    await userEvent.click(link());
    expect(onRequest).toHaveBeenCalledWith({ screen: 'Search', params: { searchTerm: '#release' } });
  });
});

describe('a long press', () => {
  // Since `bottomSheet` is mocked, this draws the content it was last given and presses a row
  // there. If no sheet was asked for, there is no button to find and the click fails.
  async function pressInSheet(name: string) {
    await render(server.frame(vi.mocked(bottomSheet).mock.lastCall?.[0].renderContent()));
    await userEvent.click(page.getByRole('button', { name }));
  }

  test.each([
    ['@Ann.', 'Copy Mention', '@ann'],
    ['HTTP://a.example', 'Copy URL', 'HTTP://a.example'],
  ])('on %s offers "%s", which copies %s before the sheet has closed', async (value, row, copied) => {
    const setString = vi.spyOn(Clipboard, 'setString').mockResolvedValue();
    // This promise never settles, so copying that waited for the sheet to close would never
    // happen.
    vi.mocked(dismissBottomSheet).mockReturnValue(new Promise(() => {}));
    await show(value);
    await hold();
    await pressInSheet(row);
    expect(setString).toHaveBeenCalledWith(copied);
    expect(dismissBottomSheet).toHaveBeenCalledOnce();
  });

  test.each([
    ['https://a.example', 'Copy URL', 'LINK_COPY_FAILED'],
    ['@ann', 'Copy Mention', 'COPY_FAILED'],
  ])('on %s tells that it couldn’t be copied', async (value, row, barType) => {
    vi.spyOn(Clipboard, 'setString').mockRejectedValue(new Error('refused'));
    await show(value);
    await hold();
    await pressInSheet(row);
    // The failure is handled asynchronously after the click, hence the polling.
    await expect.poll(() => showSnackBar).toHaveBeenCalledWith({ barType });
  });

  test.each(['@ann', 'https://a.example'])('on %s does nothing while copying is forbidden', async (value) => {
    vi.mocked(useManagedConfig).mockReturnValue({ copyAndPasteProtection: 'true' });
    const onLinkLongPress = vi.fn();
    await show(value, { onLinkLongPress });
    await hold();
    // Even the caller's own `onLinkLongPress` must stay uncalled, not just the sheets.
    expect([bottomSheet, openAsBottomSheet, onLinkLongPress].flatMap((call) => vi.mocked(call).mock.calls)).toEqual([]);
  });

  test('on a link leaves the row round it alone', async () => {
    const [onRow, onLinkLongPress] = [vi.fn(), vi.fn()];
    // The row listens for `onPressIn` as well, so the test also fails if the row merely reacts to
    // the start of the touch.
    await render(
      inScope(
        <Pressable onLongPress={onRow} onPress={onRow} onPressIn={onRow}>
          <MarkdownView onLinkLongPress={onLinkLongPress} value="https://a.example" />
        </Pressable>,
      ),
    );
    await hold();
    expect(onLinkLongPress).toHaveBeenCalledExactlyOnceWith('https://a.example');
    expect(onRow).not.toHaveBeenCalled();
  });
});
