import { alertQueue } from '@platform/react_native/alert';
import { Linking } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import { EMPTY_SCOPE, MarkdownScopeContext } from '@/components/markdown/markdown_scope';
import { Content } from '@/components/post/content/Content';
import { testPostRow } from '@/components/testing/test_post_row';
import { openTestServer } from '@/components/testing/test_server';
import { Preferences } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { newPost, readRows, save } from '@/database/testing/test_database';
import { useAppBinding } from '@/hooks/use_app_binding';
import * as navigation from '@/navigation/navigation';
import type { ScreenProps } from '@/navigation/screen_props';
import { OpenList, OpenLists } from '@/state/open_lists';
import type { AppCallResponse } from '@/types/app';
import type { MessageAttachment } from '@/types/integration';
import type { ApiPostMetadata } from '@/types/post';
import { picks } from './CardMenu';
import { cutLabel } from './label_pieces';

vi.mock('@/navigation/navigation', { spy: true });

const { denim } = Preferences.THEMES;
let server: Awaited<ReturnType<typeof openTestServer>>;
let now = 0;

beforeEach(async () => {
  server = await openTestServer();
  vi.mocked(navigation.goToScreen).mockResolvedValue();
  vi.mocked(navigation.showAppForm).mockResolvedValue();
  vi.spyOn(performance, 'now').mockImplementation(() => now);
});
afterEach(async () => {
  alertQueue.reset();
  picks.reset();
  await server.close();
  vi.restoreAllMocks();
  vi.clearAllMocks();
});

interface Look {
  metadata?: ApiPostMetadata;
  theme?: Theme;
  location?: string;
}

function draw(props: Record<string, unknown>, { metadata = {}, theme = denim, location = 'Channel' }: Look = {}) {
  const row = testPostRow(newPost(server.database, 'p1', { props, metadata }));
  return server.frame(<Content row={row} isReplyPost={false} location={location} />, theme);
}

const drawCard = (card: MessageAttachment, images = {}, theme = denim) =>
  draw({ attachments: [card] }, { metadata: { embeds: [{ type: 'message_attachment' }], images }, theme });

const show = (...given: Parameters<typeof draw>) => render(draw(...given));
const showCard = (...given: Parameters<typeof drawCard>) => render(drawCard(...given));

test.each<[string, Record<string, unknown>]>([
  ['cards', { attachments: Array(60_000).fill({ text: 'a' }) }],
  ['rich cards', { attachments: Array(150).fill({ text: '**a** `b` '.repeat(800) }) }],
  ['fields', { attachments: [{ fields: Array(60_000).fill({ title: 't', value: 'a' }) }] }],
  [
    'fields in each card',
    { attachments: Array(3).fill({ fields: Array(400).fill({ title: 't', value: '**a** `b` '.repeat(20) }) }) },
  ],
  ['formulas', { attachments: [{ fields: Array(30).fill({ title: 't', value: `$${'a='.repeat(1400)}$` }) }] }],
  [
    'buttons',
    { attachments: [{ actions: Array.from({ length: 20_000 }, (_, id) => ({ id: `a${id}`, name: 'Go' })) }] },
  ],
])('a message with thousands of %s shows some of them, and more on request', async (_, props) => {
  vi.restoreAllMocks();
  const screen = await show(props, { metadata: { embeds: [{ type: 'message_attachment' }] } });
  const countElements = () => screen.container.querySelectorAll('*').length;
  const before = countElements();
  expect(before).toBeLessThan(15_000);
  await screen.getByRole('button', { name: 'Show more' }).last().click();
  await expect.poll(countElements).toBeGreaterThan(before);
});

test('of a button’s endless label the beginning shows', async () => {
  const { container } = await showCard({ actions: [{ id: 'a', name: `Go ${':) '.repeat(5000)}` }] });
  await expect.element(page.getByRole('button')).toHaveTextContent(/^Go/);
  expect(container.querySelectorAll('*').length).toBeLessThan(300);
});

test('a card’s text of any length shows in parts, which keep their format', async () => {
  const text = '**Low** tide. '.repeat(7200);
  const { container, getByRole } = await showCard({ pretext: text, title: text, author_name: text, footer: text });
  const shownLength = () => container.textContent.length;
  const countElements = () => container.querySelectorAll('*').length;
  const [length, elements] = [shownLength(), countElements()];
  expect(length).toBeLessThan(text.length);
  await getByRole('button', { name: 'Show more' }).click();
  await expect.poll(shownLength).toBeGreaterThan(length);
  expect(countElements()).toBeGreaterThan(elements);
});

function pendingRequest() {
  let [fail, succeed] = [() => {}, () => {}];
  const request = new Promise<object>((resolve, reject) => {
    fail = () => reject(new Error('No network'));
    succeed = () => resolve({});
  });
  return { request, fail, succeed };
}

/** What the person is told next, who then closes it. */
function nextAlert() {
  const text = alertQueue.first()?.message;
  alertQueue.reset();
  return text;
}

const button = (name: string) => page.getByRole('button', { name, exact: true });

/** Presses the first button of that name, long enough after the last press not to count as a double tap. */
function press(name: string) {
  now += 1000;
  return button(name).first().click();
}

async function pick(field: string, text: string) {
  await press(field);
  const selector = vi.mocked(navigation.goToScreen).mock.lastCall?.[2]?.passProps as ScreenProps['IntegrationSelector'];
  selector.handleSelect(selector.options?.find((option) => option.text === text) ?? []);
}

test.each([
  ['good', 'rgb(0, 193, 0)'],
  ['#123456', 'rgb(18, 52, 86)'],
  ['red', 'rgba(56, 111, 229, 0.6)'],
  ['constructor', 'rgba(56, 111, 229, 0.6)'],
])('the colour %s gives the edge %s', async (color, borderLeftColor) => {
  await showCard({ color });
  await expect.element(page.getByTestId('attachment')).toHaveStyle({ borderLeftColor });
});

test.each([
  ['sss', ['ss', 's']],
  ['Lss', ['L', 'ss']],
  ['sLs', ['s', 'L', 's']],
])('short and long fields %s make the rows %j', async (kinds, rows) => {
  await showCard({ fields: [...kinds].map((value) => ({ value, short: value === 's' })) });
  expect(
    page
      .getByTestId('attachment-fields')
      .elements()
      .map((row) => row.textContent),
  ).toEqual(rows);
});

test('a card shows pictures only from the web, no text under its thumbnail, and opens its links', async () => {
  const openURL = vi.spyOn(Linking, 'openURL').mockResolvedValue(undefined);
  const image_url = 'file:///private.png';
  const pictures = { author_icon: image_url, footer_icon: 'http://', image_url, thumb_url: 'https://a.example/t.png' };
  const title = '*Regatta* '.repeat(20);
  const card = { ...pictures, title, title_link: 'https://a.example/', footer: 'News' };
  const { container } = await showCard(card, { [image_url]: { width: 200, height: 100 } });
  const [thumbnail, ...others] = container.querySelectorAll('img');
  expect([thumbnail?.getAttribute('src'), others]).toEqual(['/relay/https/a.example/t.png', []]);
  await expect.element(page.getByTestId('broken-picture')).toBeVisible();

  const link = page.getByRole('link', { name: title });
  expect(link.element().getBoundingClientRect().right).toBeLessThan(thumbnail?.getBoundingClientRect().left ?? 0);
  await link.click();
  expect(openURL).toHaveBeenCalledExactlyOnceWith('https://a.example/');
});

test('a button sends one request at a time, tells of a failure, and can be pressed again', async () => {
  const answer = pendingRequest();
  const send = vi.spyOn(server.client, 'doPostActionWithCookie').mockReturnValueOnce(answer.request);
  await showCard({ actions: [{ id: 'yes', name: 'Yes', cookie: 'crumb' }, { id: 'nameless' }] });
  await press('Yes');
  await press('Yes');
  expect(send).toHaveBeenCalledExactlyOnceWith('p1', 'yes', { cookie: 'crumb', selectedOption: '' });

  send.mockResolvedValue({});
  answer.fail();
  await expect.element(page.getByRole('button')).not.toHaveAttribute('aria-busy', 'true');
  expect(nextAlert()).toBe('No network');
  now += 1000;
  await userEvent.dblClick(button('Yes'), { delay: 50 });
  expect(send).toHaveBeenCalledTimes(2);
});

test.each([
  ['good', 'onyx', 'rgb(113, 210, 116)'],
  ['buttonBg', 'onyx', 'rgb(150, 176, 232)'],
  ['default', 'onyx', 'rgb(227, 228, 232)'],
  ['no colour', 'onyx', 'rgb(227, 228, 232)'],
  ['buttonBg', 'denim', 'rgb(28, 88, 217)'],
  ['warning', 'denim', 'rgb(142, 144, 40)'],
] as const)('a button of style "%s" can be read in the theme %s', async (style, theme, color) => {
  await showCard({ actions: [{ id: 'go', name: 'Go', style }] }, {}, Preferences.THEMES[theme]);
  await expect.element(page.getByText('Go')).toHaveStyle({ color });
  await expect.element(button('Go')).toHaveStyle({ backgroundColor: 'rgba(0, 0, 0, 0)' });
});

test('a menu shows a pick at once, and what it showed before when the server did not get it', async () => {
  const [first, second] = [pendingRequest(), pendingRequest()];
  const send = vi.spyOn(server.client, 'doPostActionWithCookie');
  send.mockReturnValueOnce(first.request).mockResolvedValueOnce({}).mockReturnValueOnce(second.request);
  const options = [{ value: 'Wait' }, { text: 'Approve', value: 'yes' }, { text: 'Refuse' }];
  await showCard({ actions: [{ id: 'menu', name: 'Decide', type: 'select', options, default_option: 'Wait' }] });

  await pick('Wait', 'Approve');
  await expect.element(button('Approve')).toBeVisible();
  expect(send).toHaveBeenCalledExactlyOnceWith('p1', 'menu', { cookie: '', selectedOption: 'yes' });
  first.fail();
  await expect.poll(nextAlert).toBe('No network');
  await pick('Wait', 'Refuse');
  await pick('Refuse', 'Approve');
  await expect.element(button('Approve')).toBeVisible();
  second.fail();
  await expect.element(button('Refuse')).toBeVisible();
  expect(nextAlert()).toBe('No network');
});

const piers = ['North', 'South', 'West'].map((value) => ({ value }));
const choice = (default_option?: string) => ({
  actions: [
    { id: 'pier', name: 'Pier', type: 'select', options: piers, default_option },
    { id: 'moor', name: 'Moor' },
  ],
});

test('what was chosen and pressed in a card shows wherever it is drawn, but not to another account', async () => {
  const answer = pendingRequest();
  const send = vi.spyOn(server.client, 'doPostActionWithCookie').mockResolvedValueOnce({});
  send.mockReturnValueOnce(answer.request);
  const row = await showCard(choice());
  await pick('Pier', 'South');
  await press('Moor');
  await row.unmount();
  const again = await showCard(choice());
  await expect.element(button('South')).toBeVisible();
  await press('Moor');
  expect(send).toHaveBeenCalledTimes(2);
  answer.fail();
  await expect.element(button('Moor')).toHaveAttribute('aria-busy', 'false');

  const scope = { ...EMPTY_SCOPE, currentUserId: 'another' };
  await again.rerender(<MarkdownScopeContext value={scope}>{drawCard(choice())}</MarkdownScopeContext>);
  await expect.element(button('Pier')).toBeVisible();
});

test('a choice in a menu without a default goes with the last open list that has its card', async () => {
  vi.spyOn(server.client, 'doPostActionWithCookie').mockResolvedValue({});
  const enter = (name: string) => {
    const list = new OpenList();
    list.holdsPost = (id) => id === 'p1';
    OpenLists.enter(name, list);
    return { name, list };
  };
  const link = enter('permalink');
  const quay = { id: 'quay', name: 'Quay', type: 'select', options: piers, default_option: 'West' };
  await showCard({ actions: [...choice().actions, quay] });
  await pick('Pier', 'South');
  await pick('West', 'North');
  OpenLists.leave(link.name, link.list); // on the way to another one
  await expect.element(button('South')).toBeVisible();
  const channel = enter('channel');
  OpenLists.setAside(channel.list, true); // as a tablet's channel, while one searches
  await expect.element(button('South')).toBeVisible();
  OpenLists.leave(channel.name, channel.list);
  await expect.element(button('Pier')).toBeVisible();
  await expect.element(button('North')).toBeVisible();
});

test('a choice gives way to what the server chooses later, also unseen, but not to the answer to an earlier one', async () => {
  const [first, second] = [pendingRequest(), pendingRequest()];
  const send = vi.spyOn(server.client, 'doPostActionWithCookie').mockResolvedValue({});
  send.mockReturnValueOnce(first.request).mockReturnValueOnce(second.request);
  const post = newPost(server.database, 'p1', {
    metadata: { embeds: [{ type: 'message_attachment' }] },
    props: { attachments: [choice()] },
  });
  await save(server.database, post);
  const drawPost = () => server.frame(<Content row={testPostRow(post)} isReplyPost={false} location="Channel" />);
  const card = await render(drawPost());
  const store = (option: string) =>
    save(
      server.database,
      post.prepareUpdate((stored) => {
        stored.props = { attachments: [choice(option)] };
      }),
    );
  const choose = async (option: string) => {
    await store(option);
    await card.rerender(drawPost());
  };
  await pick('Pier', 'South');
  await pick('South', 'North');
  await choose('South');
  await expect.element(button('North')).toBeVisible();
  await choose('North');
  second.succeed();
  first.fail();
  await expect.poll(nextAlert).toBe('No network');
  await expect.element(button('North')).toBeVisible();

  await pick('North', 'South');
  await expect.element(button('South')).toBeVisible();
  await choose('West');
  await expect.element(button('West')).toBeVisible();
  await pick('West', 'South');
  await expect.element(button('South')).toBeVisible();
  await card.unmount();
  for (const option of ['South', 'West']) {
    await store(option);
    await new Promise((resolve) => setTimeout(resolve, 100)); // live queries tell after a moment
  }
  await render(drawPost());
  await expect.element(button('West')).toBeVisible();
});

test('a label is cut into text and emoji', () => {
  const pieces = cutLabel(':tada: Fix x-d at 10:30 :)').map(({ literal, emojiName }) =>
    emojiName ? `[${emojiName}]` : literal,
  );
  expect(pieces).toEqual([
    ...['[tada]', ' Fix ', '[stuck_out_tongue_closed_eyes]', ' at 10:30 ', '[slightly_smiling_face]'],
  ]);
});

const submit = { path: '/go' };
const controls = [
  { location: 'approve', label: 'Approve', submit },
  { location: 'choose', label: 'Choose', bindings: [{ location: 'yes', label: 'Yes', submit }] },
];
const app_bindings = [{ app_id: 'app', location: '/post_menu', label: 'Request', bindings: controls }];

test.each([
  ['Channel', ['Approved '], undefined],
  ['Thread', ['Approved p1'], undefined],
  ['SavedMessages', [], 'Approved'],
])('on the screen %s an app’s controls say where they stand, and its answer shows', async (location, posts, alert) => {
  vi.spyOn(server.client, 'getProfilesByIds').mockResolvedValue([]);
  vi.spyOn(server.client, 'getStatusesByIds').mockResolvedValue([]);
  const send = vi.spyOn(server.client, 'executeAppCall');
  send.mockResolvedValueOnce({ text: 'Approved' }).mockResolvedValueOnce({ type: 'error' });
  await show({ app_bindings }, { location });
  await press('Approve');
  await expect.poll(() => readRows(server.database, 'select message, root_id from Post')).toEqual(posts);
  await expect.poll(nextAlert).toBe(alert);
  await pick('Choose', 'Yes');
  await expect.poll(nextAlert).toBe('Unknown error occurred.');
  await expect.element(button('Choose')).toBeVisible();

  const place = { app_id: 'app', channel_id: 'c1', team_id: 't1', post_id: 'p1' };
  expect(send.mock.calls.map(([{ context }]) => context)).toEqual([
    { ...place, location: '/in_post/post_menu//post_menu/approve' },
    { ...place, location: '/post_menu//post_menu/choose//post_menu/choose/yes', root_id: 'p1' },
  ]);
});

test('a choice stays on its own card when that is edited, and shows on no other of the same title', async () => {
  vi.spyOn(server.client, 'executeAppCall').mockResolvedValue({});
  const cardOf = (description: string) => ({ ...app_bindings[0], description });
  const { rerender } = await render(draw({ app_bindings: ['Heron', 'Gull', 'Tern'].map(cardOf) }));
  await pick('Choose', 'Yes');
  await expect.element(button('Yes')).toBeVisible();
  expect(button('Choose').all()).toHaveLength(2);
  await rerender(draw({ app_bindings: ['Heron: done', 'Gull', 'Tern'].map(cardOf) }));
  await expect.element(page.getByText('Heron: done')).toBeVisible();
  expect(button('Choose').all()).toHaveLength(2);
  await rerender(draw({ app_bindings: ['Gull', 'Tern'].map(cardOf) }));
  await expect.poll(() => button('Choose').all()).toHaveLength(2);
});

test.each<[AppCallResponse, string[]]>([
  [{}, []],
  [{ text: 'Done' }, ['success']],
  [{ type: 'call' }, ['error']],
  [{ type: 'form', form: { submit } }, ['form']],
  [{ type: 'navigate', navigate_to_url: 'https://a.example/' }, ['link']],
])('the answer %j is acted on only by the finisher, also after its caller has gone', async (answer, expected) => {
  const acts: string[] = [];
  const note = (act: string) => async () => void acts.push(act);
  vi.spyOn(server.client, 'executeAppCall').mockResolvedValue(answer);
  vi.spyOn(Linking, 'openURL').mockImplementation(note('link'));
  vi.mocked(navigation.showAppForm).mockImplementation(note('form'));
  const handlers = { onSuccess: note('success'), onError: note('error') };
  const { result, unmount } = await renderHook(() => useAppBinding({ channel_id: 'c1', team_id: 't1' }, handlers), {
    wrapper: ({ children }) => server.frame(children),
  });
  const running = result.current({ submit });
  await unmount();
  const finish = await running;
  expect(acts).toEqual([]);
  await finish();
  expect(acts).toEqual(expected);
});
