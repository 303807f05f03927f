/*
 * Runs `Autocomplete` in a browser, inside a small field that keeps text and caret as a real one
 * would. Before each test a new test server is filled with a few users and channels, and the test
 * then replaces the client's methods to choose the answers. Those must be set before `type`
 * renders the field, since typing starts the searches. `shows` polls until titles and rows are
 * exactly the given ones. An empty list is also what stands before an answer, so where nothing was
 * shown yet, `pause` comes first.
 */
import { tap, untilSeen } from '@platform/react_native/testing/tap';
import { useState } from 'react';
import { TextInput, View } from 'react-native';
import { of } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AppCommandParser } from '@/actions/app_command/app_command_parser';
import * as reactions from '@/actions/remote/reaction';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import type { ChannelMembershipModel } from '@/database/models/channel_membership';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { RoleModel } from '@/database/models/role';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { newChannel, newRecord, save } from '@/database/testing/test_database';
import { apiChannel, apiUser } from '@/database/testing/test_records';
import { AppsManagerSingleton } from '@/managers/apps_manager';
import { IntegrationsManagerSingleton } from '@/managers/integrations_manager';
import type { ApiChannel } from '@/types/channel';
import type { ApiCommand, ApiCommandSuggestion } from '@/types/integration';
import { setLogSink } from '@/utils/log';
import { Autocomplete, type AutocompleteProps } from './Autocomplete';
import './emoji/EmojiSuggestion'; // loads it now, or the first test of emoji would have to wait for it

// The real functions still run, but their calls are recorded, so that a test can ask what
// `handleReactionToLatestPost` was given.
vi.mock('@/actions/remote/reaction', { spy: true });
setLogSink(() => {}); // these tests have no server, so every request fails

let server: Awaited<ReturnType<typeof openTestServer>>;
/**
 * Locators search the page anew at each use, so they can be made before anything is rendered.
 */
const field = page.getByRole('textbox');
const frame = page.getByTestId('autocomplete');
const row = (name: string | RegExp) => frame.getByRole('button', { name });
/** Waits longer than any list does before it asks the server. */
const pause = () => new Promise((resolve) => setTimeout(resolve, 350));

/** Expects these lines: titles are given by their text, and rows by the last part of their test id. */
const shows = (lines: string[]) =>
  expect
    .poll(() =>
      [...frame.element().querySelectorAll('h3, [role=button]')].map(
        (line) => line.getAttribute('data-testid')?.split('.').at(-1) ?? line.textContent,
      ),
    )
    .toEqual(lines);

/**
 * Gives a promise and the function that fulfils it, so that a test decides when an answer arrives.
 * The executor runs at once, so `resolve` is the real one by the time it is returned.
 */
function later<T>() {
  let resolve = (_value: T) => {};
  const promise = new Promise<T>((given) => {
    resolve = given;
  });
  return { promise, resolve };
}

// Both `dock` and `dm` are stored as one's own channels. The membership in `dm` makes `bea` the
// partner of a direct message, which puts her before other people. `zola` has a name with an
// accent and a capital, for the search among stored users.
beforeEach(async () => {
  server = await openTestServer();
  const { database, operator, client } = server;
  await setCurrentTeamId(operator, 't1');
  const users = [apiUser('me'), apiUser('bea'), apiUser('zola', { first_name: 'Émile', last_name: 'Zola' })];
  await operator.handleUsers({ users, prepareRecordsOnly: false });
  const permissions = ['use_channel_mentions', 'use_group_mentions'];
  await save(
    database,
    newRecord<RoleModel>(database, 'Role', { id: 'r1', name: 'system_user', permissions }),
    newChannel(database, 'dock', { name: 'dock', displayName: 'Dock', teamId: 't1', type: 'O' }),
    newChannel(database, 'dm', { name: 'bea__me', displayName: 'bea', type: 'D' }),
    newRecord<MyChannelModel>(database, 'MyChannel', { id: 'dock' }),
    newRecord<MyChannelModel>(database, 'MyChannel', { id: 'dm' }),
    newRecord<ChannelMembershipModel>(database, 'ChannelMembership', { id: 'dm-bea', channelId: 'dm', userId: 'bea' }),
  );
  // By default these searches find nothing, so a test has to replace only those that it is about.
  client.getGroups = async () => [];
  client.searchCustomEmoji = async () => [];
  client.autocompleteUsers = async () => ({ users: [] });
});
// The spies on prototypes and the integrations manager outlive a test, so both are put back before
// the next one, which may list other commands.
afterEach(async () => {
  vi.restoreAllMocks();
  IntegrationsManagerSingleton.reset();
  await server.close();
});

function Field(props: Partial<AutocompleteProps>) {
  const [value, setValue] = useState('');
  const [selection, setSelection] = useState({ start: 0, end: 0 });
  const [cursorPosition, setCursorPosition] = useState(0);
  const updateValue = (text: string, at: number) => {
    setValue(text);
    setCursorPosition(at);
    setSelection({ start: at, end: at });
  };
  // The field stands at the lower edge and the list 40 above it, with room for 300. `props` comes
  // last, so a test can give other values.
  return (
    <View style={{ height: 400, justifyContent: 'flex-end' }}>
      <TextInput
        {...{ value, selection }}
        onChange={({ nativeEvent }) => setCursorPosition(nativeEvent.selection?.end ?? 0)}
        onChangeText={setValue}
        onSelectionChange={({ nativeEvent }) => setCursorPosition(nativeEvent.selection.end)}
      />
      <Autocomplete {...{ value, cursorPosition, updateValue }} availableSpace={300} position={40} {...props} />
    </View>
  );
}

/**
 * Given `props` replace the default as a whole: `{ isSearch: true }` also means that there is no
 * channel. With empty `keys` the field is only rendered and focused, for tests that go on with
 * `fill`, which puts in a whole text at once.
 */
async function type(keys: string, props: Partial<AutocompleteProps> = { channelId: 'dock' }) {
  await render(server.frame(<Field {...props} />));
  await field.click();
  if (keys) await userEvent.keyboard(keys);
}

// The server names `abe` before `bea`, but `bea` has a direct message with the user and so comes
// first.
test('"@" offers who is in the channel, partners first, then groups, special mentions and the others', async () => {
  server.client.autocompleteUsers = async () => ({
    users: [apiUser('abe'), apiUser('bea')],
    out_of_channel: [apiUser('ada')],
  });
  const group = { id: 'g1', name: 'anglers', display_name: 'Anglers', member_count: 100 };
  server.client.getGroups = vi.fn().mockResolvedValue([group]);
  await type('@a');
  const special = ['Special Mentions', 'all', 'channel', 'here'];
  await shows(['Users', 'bea', 'abe', 'Group Mentions', 'anglers', ...special, 'Not in Channel', 'ada']);
  await expect.element(row(/anglers/)).toHaveTextContent('99+');
  // Seven rows of at least 40 need more than the 300 that are available, so the 230 can only come
  // from the other limit, `useMaxListHeight`.
  expect(frame.element().getBoundingClientRect().height).toBe(230);
});

// The new names reach only the database, and the server's answer keeps the old ones. The rows must
// therefore follow the stored users while they are shown, without another search.
test('whoever changes their name while they are suggested is suggested and mentioned by the new one', async () => {
  server.client.autocompleteUsers = async () => ({ users: [apiUser('abe'), apiUser('bea')] });
  await type('@b');
  await shows(['Users', 'bea', 'abe']);
  const update_at = Date.now();
  const users = ['bea', 'abe'].map((id) => apiUser(id, { username: `new-${id}`, update_at }));
  await server.operator.handleUsers({ users, prepareRecordsOnly: false });
  await expect.element(row('new-bea')).toBeVisible();
  await row('new-abe').click();
  await expect.element(field).toHaveValue('@new-abe ');
});

// The whole name is stored as the first name, and "민준" is only its end, so a search by beginnings
// would miss it. The server finds nobody here. `gone` has the same name but is deleted, and must
// not appear.
test('an East Asian name that the server misses, since the last one stands before it, is found among the stored people', async () => {
  const names = { first_name: '김민준' };
  const users = [apiUser('minjun', names), apiUser('gone', { ...names, delete_at: 1 })];
  await server.operator.handleUsers({ users, prepareRecordsOnly: false });
  await type('@민준');
  await shows(['Members', 'minjun']);
});

test('a person stays suggested while the last name and then the first is typed, and goes when the sentence goes on', async () => {
  const anna = apiUser('anna', { first_name: 'Anna', last_name: 'Nagy' });
  // Answers as long as the term begins "nagy anna": "nagy", "nagy " and "nagy anna" find her, but
  // "nagy anna is" doesn't.
  server.client.autocompleteUsers = async (term) => ({ users: 'nagy anna'.startsWith(term.trim()) ? [anna] : [] });
  await type('');
  for (const keys of ['@nagy', ' ', 'anna']) {
    await userEvent.keyboard(keys);
    // The list from the step before would satisfy `shows` at once, so the next search gets time to
    // spoil it.
    await pause();
    await shows(['Users', 'anna']);
  }
  await userEvent.keyboard(' is');
  await shows([]);
});

// A height of 50 is less than three rows of 40, so the list counts as low and drops its first
// title. One row of 40, the list's padding of 4 above and below and the frame's border of 1 on
// both sides then make just 50.
test('where there is room for one suggestion alone, it takes the place of the title', async () => {
  server.client.autocompleteUsers = async () => ({ users: [apiUser('bea')] });
  await type('@b', { availableSpace: 50, channelId: 'dock' });
  await shows(['bea']);
  expect(frame.element().scrollHeight).toBeLessThanOrEqual(50);
});

test('a pick in mid-sentence keeps the rest and the focus, and the list rests until the name is cut', async () => {
  const asked = vi.spyOn(server.client, 'autocompleteUsers').mockResolvedValue({ users: [apiUser('bob')] });
  // Types "!" first and steps back before it, so that the name is written in mid-sentence.
  await type('!{ArrowLeft}Hi @b');
  await row(/bob/).click();
  asked.mockClear();
  await userEvent.keyboard('o');
  await expect.element(field).toHaveValue('Hi @bob o!');
  await pause();
  expect(asked).not.toHaveBeenCalled();
  expect(frame.element().getBoundingClientRect().height).toBe(0);
  await userEvent.keyboard('{Backspace>3/}');
  await shows(['Users', 'bob']);
});

test('a suggestion that has moved because of the last letter can be tapped at once', async () => {
  const users = [apiUser('abe'), apiUser('bea')];
  // "@" alone finds both, and "a" leaves only `abe`, whose row then has to move.
  server.client.autocompleteUsers = async (term) => ({ users: users.filter(({ id }) => id.startsWith(term)) });
  await type('@', {});
  await expect.element(row(/abe/)).toBeVisible();
  await untilSeen();
  await userEvent.keyboard('a');
  // The tap follows as soon as the other row is gone, while the remaining one has only just moved.
  await expect.element(row(/bea/)).not.toBeInTheDocument();
  await tap(row(/abe/).element());
  await expect.element(field).toHaveValue('@abe ');
});

// The listener on the document stands for the rest of the page. It must hear nothing of the keys
// that the list uses, but must hear Enter when no suggestion is chosen.
test('arrows choose a suggestion and Enter takes it, Escape closes the list, and both are told', async () => {
  const onKey = vi.fn();
  document.addEventListener('keydown', onKey);
  server.client.autocompleteUsers = async () => ({ users: [apiUser('bea'), apiUser('bob')] });
  await type('@b');
  await shows(['Users', 'bea', 'bob']);
  await expect.element(page.getByRole('status')).toHaveTextContent('2 suggestions');
  onKey.mockClear();
  // Starting with nothing chosen, the steps are bea, bob, bob, bea, bob, since the choice stops at
  // the last row. If it went round, it would end on bea.
  await userEvent.keyboard('{ArrowDown>3/}{ArrowUp}{ArrowDown}');
  // The focus stays in the field, which names the chosen row by its id. Without a choice the id is
  // empty, no element is found and the next line fails.
  const named = document.getElementById(field.element().getAttribute('aria-activedescendant') ?? '');
  expect(named).toHaveTextContent('bob');
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveValue('@bob ');
  expect(onKey).not.toHaveBeenCalled();

  await userEvent.keyboard('@b');
  await shows(['Users', 'bea', 'bob']);
  await userEvent.keyboard('{ArrowDown}{Escape}e');
  await pause();
  await shows([]);
  expect(field.element()).not.toHaveAttribute('aria-activedescendant');
  await userEvent.keyboard(' @b');
  await shows(['Users', 'bea', 'bob']);
  // Somebody passes the name on the way to another line.
  await userEvent.keyboard(' and all{ArrowLeft>8/}');
  await shows(['Users', 'bea', 'bob']);
  await userEvent.keyboard('{ArrowDown}');
  expect(field.element()).not.toHaveAttribute('aria-activedescendant');
  onKey.mockClear();
  await userEvent.keyboard('{Enter}');
  expect(onKey).toHaveBeenCalledOnce();
  document.removeEventListener('keydown', onKey);
});

test('a name that comes complete, as from a profile, is offered nothing until it is cut', async () => {
  const eve = apiUser('eve', { first_name: 'Eve', last_name: 'Lund' });
  server.client.autocompleteUsers = async () => ({ users: [eve] });
  server.client.autocompleteChannels = async () => [apiChannel('dory', { display_name: 'Dory 7' })];
  await type('');
  for (const text of ['~dory ', '@eve ', 'ask @me and @eve ']) {
    await field.fill(text);
    await pause();
    await shows([]);
  }
  await userEvent.keyboard('{Backspace}');
  await expect.element(row(/eve/)).toBeVisible();
});

test('a term that found nobody isn’t tried longer, but shorter', async () => {
  const asked = vi.spyOn(server.client, 'autocompleteUsers');
  await type('');
  await field.fill('@xy');
  await expect.poll(() => asked).toHaveBeenCalled();
  // Leaves time for the empty answer to arrive, since only that tells that "xy" finds nobody.
  await pause();
  asked.mockClear();
  await userEvent.keyboard('z');
  await pause();
  // Goes from "xyz" by way of "xy" to "x". The single call that is expected shows that neither of
  // the longer terms was asked for again.
  await userEvent.keyboard('{Backspace>2/}');
  await expect.poll(() => asked.mock.calls.map(([term]) => term)).toEqual(['x']);
});

test.each([
  ['@', 'autocompleteUsers', { users: [apiUser('quay')] }, ['Users', 'quay']],
  ['~', 'autocompleteChannels', [apiChannel('quarry')], ['Other Channels', 'quarry']],
])('a term after "%s" whose search failed is tried longer', async (sign, route, answer, rows) => {
  // Only the first search fails. Unlike an empty answer, a failure tells nothing about the term,
  // so "qu" must be asked for although "q" gave nothing.
  const asked = vi.fn().mockResolvedValue(answer).mockRejectedValueOnce(new Error('No line'));
  Object.assign(server.client, { [route]: asked });
  await type('');
  await field.fill(`${sign}q`);
  await expect.poll(() => asked).toHaveBeenCalled();
  await pause();
  await userEvent.keyboard('u');
  await shows(rows);
});

// The small "é" has to match the capital of "Émile", and the term runs on over the space into the
// last name. "*" stands in none of the names, so it must not bring up everybody.
test('without an answer the stored users are offered, whatever their capitals', async () => {
  server.client.autocompleteUsers = () => Promise.reject(new Error('No line'));
  await type('');
  await field.fill('@émile z');
  await shows(['Members', 'zola']);
  await field.fill('@*');
  await pause();
  await shows([]);
});

test('"~" offers one’s own channels at once and the server’s after them, from the second letter if it says so', async () => {
  await server.setConfig({ DelayChannelAutocomplete: 'true' });
  // The answer is held back until one's own channels have been seen without it.
  const answer = later<ApiChannel[]>();
  server.client.autocompleteChannels = () => answer.promise;
  await type('~d');
  await pause();
  await shows([]);
  await userEvent.keyboard('o');
  await shows(['My Channels', 'dock']);
  // `dock` is already among one's own channels and isn't repeated, and `dolphins` moves before
  // `dory` although it was sent last.
  answer.resolve([apiChannel('dory'), apiChannel('dock'), apiChannel('dolphins')]);
  await shows(['My Channels', 'dock', 'Other Channels', 'dolphins', 'dory']);
  await row(/dory/).click();
  await expect.element(field).toHaveValue('~dory ');
  await shows([]);
});

// Both the server's order and the alphabet would put `a-dory` first.
test('of the channels to complete, that with the typed name comes first', async () => {
  server.client.autocompleteChannels = async () => [apiChannel('a-dory'), apiChannel('dory')];
  await type('~dory');
  await shows(['Other Channels', 'dory', 'a-dory']);
});

test('a search is offered no channel that one isn’t in, and names a direct message by its partner', async () => {
  server.client.autocompleteChannelsForSearch = async () => [apiChannel('dory'), apiChannel('den', { type: 'P' })];
  await type('in:', { isSearch: true });
  await shows(['Public Channels', 'dock', 'Private Channels', 'den', 'Direct Messages', 'bea__me']);
  await row(/bea/).click();
  await expect.element(field).toHaveValue('in: @bea ');
});

// `smile` has a character of its own, which replaces the name, while the custom `pelican` can only
// be written by name. The two rows with "+" would be reactions if the text were a new message
// without files. One has files and the other isn't a new message, so both stay text.
test.each([
  ['so :smil', ':smile:', {}, 'so 😄 '],
  [':pelic', ':pelican:', {}, ':pelican: '],
  ['+:smil', ':smile:', { inPost: true, hasFilesAttached: true }, '+😄 '],
  ['+:smil', ':smile:', {}, '+😄 '],
])('in %j a pick of %s with %j gives %j', async (typed, name, props, text) => {
  await server.setConfig({ EnableCustomEmoji: 'true' });
  server.client.searchCustomEmoji = vi.fn().mockResolvedValue([{ id: 'e1', name: 'pelican' }]);
  await type(typed, props);
  await row(name).click();
  await expect.element(field).toHaveValue(text);
});

// The sign decides what happens to the reaction: "-" gives `add: false`. The field is emptied, as
// nothing is left to send.
test('a new message that is only a sign and an emoji becomes a reaction', async () => {
  await type('-:smil', { channelId: 'dock', rootId: 'root', inPost: true });
  await row(':smile:').click();
  await expect.element(field).toHaveValue('');
  expect(reactions.handleReactionToLatestPost).toHaveBeenCalledWith(SERVER, 'smile', {
    add: false,
    rootId: 'root',
    channelId: 'dock',
  });
});

/**
 * `values` is typed loosely on purpose, so that a test can also pass what the type forbids, such
 * as a description that is an object.
 */
const command = (trigger: string, values: object = {}): ApiCommand => ({
  id: trigger,
  trigger,
  display_name: '',
  auto_complete: true,
  auto_complete_hint: '',
  auto_complete_desc: '',
  ...values,
});

/**
 * `Complete` is the whole command without its slash, and the row shows the last word: "tide today"
 * gives "today".
 */
const step = (Complete: string): ApiCommandSuggestion => ({
  Complete,
  Suggestion: Complete.split(' ').at(-1) ?? '',
  Hint: '',
  Description: '',
  IconData: '',
});

// `settings` and `secret` must be missing, the latter because it turns completion off. `away` has
// fields of the wrong type and must still be listed. A pick writes "/tide " with its space, the
// only text for which this server knows a next step.
test('"/" lists the commands that a phone can use, and a pick leads to the next steps', async () => {
  server.client.getCommandsList = async () => [
    command('tide'),
    command('settings'),
    command('secret', { auto_complete: false }),
    command('away', { auto_complete_desc: { not: 'a text' }, display_name: null }),
  ];
  server.client.getCommandAutocompleteSuggestionsList = async (text) => (text === '/tide ' ? [step('tide today')] : []);
  await type('/');
  await shows(['/away', '/tide']);
  await userEvent.keyboard('t');
  await shows(['/tide']);
  await row('tide').click();
  await row('today').click();
  await expect.element(field).toHaveValue('/tide today ');
  await shows([]);
});

test('a command’s icon can’t block the page', async () => {
  // Each of the seven groups draws the one before it nine times, so a short file unfolds into 9^7,
  // or 4,782,969, shapes.
  const uses = Array.from({ length: 7 }, (_, at) => `<g id="p${at + 1}">${`<use href="#p${at}"/>`.repeat(9)}</g>`).join(
    '',
  );
  const icon = (content: string) =>
    `data:image/svg+xml;base64,${btoa(`<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9">${content}</svg>`)}`;
  const shape = '<path id="p0" d="M0 0h9v9z"/>';
  server.client.getCommandsList = async () => [
    command('tide', { icon_url: icon(shape + uses) }),
    command('wind', { icon_url: icon(shape) }),
  ];
  await type('/');
  await shows(['/tide', '/wind']);
  // Waiting for the plain icon first gives the other the time to appear, so its absence means
  // something.
  await expect.poll(() => row('wind').element().querySelectorAll('img')).toHaveLength(1);
  expect(row('tide').element().querySelectorAll('img')).toHaveLength(0);
});

// Only the first request is ever answered, and that after the text has changed. Whatever appeared
// could thus only be the outdated answer.
test.each(['', '/tide tomorrow'])('an answer is dropped when the text has become %j', async (text) => {
  const answer = later<ApiCommandSuggestion[]>();
  server.client.getCommandsList = async () => [];
  const asked = vi
    .spyOn(server.client, 'getCommandAutocompleteSuggestionsList')
    .mockReturnValue(new Promise(() => {}))
    .mockReturnValueOnce(answer.promise);
  await type('');
  await field.fill('/tide today');
  await expect.poll(() => asked).toHaveBeenCalled();
  await field.fill(text);
  answer.resolve([step('tide today')]);
  await pause();
  await shows([]);
});

// The second request stays open, so the old suggestion has to go because of the text alone,
// without waiting for a new answer.
test('what may follow a word goes once another word has followed it', async () => {
  server.client.getCommandsList = async () => [];
  vi.spyOn(server.client, 'getCommandAutocompleteSuggestionsList')
    .mockReturnValue(new Promise(() => {}))
    .mockResolvedValueOnce([step('tide today')]);
  await type('/tide ');
  await expect.element(row('today')).toBeVisible();
  await field.fill('/tide today high');
  await shows([]);
});

// "/crew @" also ends in a sign that asks for users. As soon as the app's list has a row,
// `Autocomplete` hands the other lists an empty text and leaves out the plain commands, so no
// title such as "Users" remains. The spies sit on the prototype and so hold for any parser that is
// made.
test('the suggestions for a command of an app stand alone', async () => {
  vi.spyOn(AppsManagerSingleton, 'observeIsAppsEnabled').mockReturnValue(of(true));
  vi.spyOn(AppCommandParser.prototype, 'isAppCommand').mockReturnValue(true);
  vi.spyOn(AppCommandParser.prototype, 'getSuggestions').mockResolvedValue([
    { ...step('crew @bea'), type: 'user', item: apiUser('bea') },
  ]);
  await type('/crew @');
  await pause();
  await shows(['bea']);
  await row(/bea/).click();
  await expect.element(field).toHaveValue('/crew @bea ');
});
