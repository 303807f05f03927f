/*
 * Runs typed app commands against the server that `openTestApp` gives and compares what comes out:
 * the call sent to the app, the error message, the filled form or the rows of suggestions.
 * `beforeEach` signs in, turns the apps feature on, loads a channel with its bindings and builds a
 * new parser for it. Some tests go through `executeCommand`, as a sent message does, while others
 * ask the parser directly. HTTP and keychain modules are replaced by test ones; logging, deep
 * links and navigation are automatic mocks.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { storeConfig } from '@/actions/local/system';
import { executeCommand } from '@/actions/remote/command';
import { handleDeepLink } from '@/actions/remote/deep_link';
import { fetchChannelByName } from '@/actions/remote/load_channels';
import { openTestApp } from '@/actions/testing/test_app';
import { getIntlShape } from '@/i18n/messages';
import { AppsManagerSingleton as apps } from '@/managers/apps_manager';
import { NetworkManagerSingleton as network } from '@/managers/network_manager';
import { showAppForm } from '@/navigation/navigation';
import type { AppField } from '@/types/app';
import type { ApiChannel } from '@/types/channel';
import { AppCommandParser } from './app_command_parser';

// Vitest hoists `vi.mock` above the imports, so the factory can't rely on a statically imported
// name and loads its replacement with `import()`.
vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');
vi.mock('@/actions/remote/deep_link');
vi.mock('@/navigation/navigation');

const { server, signIn, read, fault } = openTestApp();
const intl = getIntlShape();
/**
 * Looked up on each use, because the top level of the file runs before `signIn` has.
 */
const client = () => network.getClient(server.url);

let boats: ApiChannel;
let parser: AppCommandParser;

// The steps build on one another: bindings are fetched for the channel's id, and the parser takes
// the ids of both channel and team. As the parser is new each time, a spy put on it in one test
// doesn't reach the next.
beforeEach(async () => {
  await signIn();
  await storeConfig(server.url, { FeatureFlagAppsEnabled: 'true' });
  boats = await (await server.signIn('bob')).channel('boats');
  await fetchChannelByName(server.url, boats.team_id, { channelName: 'boats' });
  await apps.fetchBindings(server.url, boats.id);
  parser = new AppCommandParser(server.url, intl, { channelId: boats.id, teamId: boats.team_id });
});

const send = (text: string, rootId?: string) => executeCommand(server.url, intl, { text, channelId: boats.id, rootId });
/**
 * `option('Bergen')` gives the value `bergen`. Pass the value when it isn't the label in small
 * letters, as in `option('N1', 'N1')`.
 */
const option = (label: string, value: unknown = label.toLowerCase()) => ({ label, value });
/**
 * The id isn't written into the test, so 26 word characters will do; the label must match exactly.
 */
const someone = (label: string) => option(label, expect.stringMatching(/^\w{26}$/));

test('a command reaches its app as typed, and the bot answers in the thread', async () => {
  // The spy lets the call through, which the bot's answer at the end depends on.
  const call = vi.spyOn(client(), 'executeAppCall');
  // With a root id, the parser asks for bindings with `forThread` set, so the channel's bindings
  // are copied to the thread first.
  apps.copyMainBindingsToThread(server.url, boats.id);
  expect(await send('/WEATHER forecast --days = ۳', 'root')).toEqual({ data: {} });
  const place = { channel_id: boats.id, team_id: boats.team_id, root_id: 'root' };
  // Capitals, the blanks around `=` and the non-Latin digit don't get in the way: `days` arrives
  // as `'3'`, while `raw_command` keeps the text as typed. `city` isn't in the text and comes from
  // the form's default.
  expect(call.mock.lastCall?.[0]).toEqual({
    path: '/forecast',
    expand: {},
    context: { ...place, app_id: 'weather', location: '/command/weather/forecast' },
    values: { city: option('Bergen'), days: '3' },
    raw_command: '/WEATHER forecast --days = ۳',
  });
  const { id: bot } = await client().getUserByUsername('logbook');
  await expect
    .poll(() => read(`select message from Post where root_id = 'root' and user_id = '${bot}'`))
    .toEqual([expect.stringContaining('Bergen')]);
});

// The command has to be the first word and a whole one, so `/pings` and `/echo /ping` go to the
// server. Case, even that of `İ`, and a trailing line break make no difference.
test.each([
  ['/ping', true],
  ['/PİNG\n', true],
  ['/berth form', true],
  ['/pings', false],
  ['/echo /ping', false],
])('whether %j goes to an app: %s', async (text, isForApp) => {
  const toServer = vi.spyOn(client(), 'executeCommand').mockResolvedValue({});
  expect(await send(text)).toEqual({ data: {} });
  expect(toServer).toHaveBeenCalledTimes(isForApp ? 0 : 1);
});

test('an app’s form is shown, and its address is opened', async () => {
  await send('/drill form');
  expect(showAppForm).toHaveBeenLastCalledWith(
    server.url,
    expect.objectContaining({ title: 'Drill' }),
    expect.objectContaining({ context: expect.objectContaining({ app_id: 'drill', channel_id: boats.id }) }),
  );
  await send('/drill navigate');
  // Until the mock has been called, `lastCall` is undefined and the match fails, so `poll` tries
  // again.
  await expect.poll(() => vi.mocked(handleDeepLink).mock.lastCall?.[0]).toMatch('/channels/logbook');
});

test.each([
  ['/drill error', 'The drill has failed.'],
  ['/drill mute', 'Unknown error occurred.'],
  ['/drill call', 'App response type not supported. Response type: call.'],
  ['/weather', 'Parsing error: You must select a subcommand.'],
  ['/berth book --boat', 'Required fields missing: `boat, pier`.'],
  ['/berth book Ida --pier North', 'Unknown option for field `pier`: `North`.\n'],
  [
    '/berth book Ida --pier north --crew [ann, @ann] --channel ~nowhere',
    'User repeated for field `crew`: `ann`.\nUnknown channel for field `channel`: `nowhere`.\n',
  ],
])('%s is refused: %j', async (text, message) => {
  expect((await send(text)).error?.message).toBe(message);
});

test('values of every kind are typed, with users and channels that have to be fetched', async () => {
  const { creq } = await parser.composeCommandSubmitCall(
    '/berth book Ida --pier north --berth N1 --services fuel --skipper @cleo --crew [cleo,bob] --channel ~logbook Late  arrival',
  );
  // `Ida` is the first bare argument; `Late` has no field at its position and opens the rest of
  // the line, which keeps its double blank. A single `fuel` without brackets still becomes a list.
  // `nights`, `power` and `fee` aren't typed and come from the form.
  expect(creq?.values).toEqual({
    boat: 'Ida',
    pier: option('North'),
    berth: option('N1', 'N1'),
    services: [option('Fuel')],
    skipper: someone('cleo'),
    crew: [someone('cleo'), someone('bob')],
    channel: someone('Logbook'),
    remarks: 'Late  arrival',
    nights: '1',
    power: true,
    fee: '24 €',
  });
});

test('defaults are sent as what they say, and a field without a label is missed by its name', async () => {
  const submitWith = (fields: AppField[]) => {
    // Replaces the fetched bindings with a single command, so that a test can choose its fields
    // freely.
    vi.spyOn(parser, 'getCommandBindings').mockReturnValue([{ label: 'go', form: { submit: {}, fields } }]);
    return parser.composeCommandSubmitCall('/go');
  };
  const { id: cleo } = await client().getUserByUsername('cleo');
  const { creq } = await submitWith([
    { name: 'force', type: 'bool', value: 'false' },
    { name: 'loud', type: 'bool', value: 'TRUE' },
    { name: 'who', type: 'user', value: { value: cleo } },
    { name: 'where', type: 'channel', value: { value: boats.id } },
    { name: 'odd', type: 'text', value: { value: 'x' } },
    { name: 'crew', type: 'user', multiselect: true, is_required: true, value: [{ value: cleo }, { value: 'gone' }] },
  ]);
  // Text defaults of boolean fields become real booleans, in any case. Users and channels get
  // their labels looked up by id; the unknown id `gone` is dropped from the list, and `odd` is
  // left out because a text field can't use an object.
  expect(creq?.values).toEqual({
    force: false,
    loud: true,
    who: option('cleo', cleo),
    crew: [option('cleo', cleo)],
    where: option('Boats', boats.id),
  });
  // A plain property lookup for `constructor` would find the one inherited from `Object.prototype`
  // and take the field as filled.
  expect((await submitWith([{ name: 'constructor', is_required: true }])).errorMessage).toMatch('`constructor`');
});

test('a command fills a copy of its form', async () => {
  // The unknown flag stops the parsing, but the values read before it still fill the form. `days`
  // keeps its default, and the title falls back to the binding's location.
  const { form } = await parser.composeFormFromCommand('/weather forecast --city lisbon --nosuch');
  expect(form).toMatchObject({
    title: '/command/weather/forecast',
    fields: [{ value: option('Lisbon') }, { value: '2' }],
  });
  // `lisbon` was written to a clone. If the kept form itself were changed, this command would now
  // send Lisbon instead of Bergen.
  expect((await parser.composeCommandSubmitCall('/weather forecast')).creq?.values?.city).toEqual(option('Bergen'));
  expect(await parser.composeFormFromCommand('/nosuch')).toEqual({ errorMessage: 'No form found.' });
});

test('commands are offered by their first letters, in any case', () => {
  expect(parser.getSuggestionsBase('/bE')).toMatchObject([{ Complete: 'Berth', Suggestion: '/Berth' }]);
});

/**
 * Fills the first positional field, so that the cases below differ only in what follows.
 */
const BOOK = '/berth book Ida';

// The text after each suggestion has been picked, without the blank that a pick adds at the end.
test.each([
  ['/weather FO', ['/weather forecast']],
  ['/weather warning ', ['/weather warning raise', '/weather warning lower']],
  ['/weather forecast -', ['/weather forecast --city', '/weather forecast --days']],
  ['/weather forecast \u2014d', ['/weather forecast \u2014days']],
  ['/weather forecast --days 3 ', ['/weather forecast --days 3 --city']],
  ['/weather forecast --days 3 --city bergen ', []],
  ['/weather forecast --city ne', ['/weather forecast --city `new york`']],
  ['/weather warning raise "l', ['/weather warning raise "lisbon"']],
  [`${BOOK} --power t`, [`${BOOK} --power true`]],
  [`${BOOK} --services [fuel `, [`${BOOK} --services [fuel,`, `${BOOK} --services [fuel]`]],
  [`${BOOK} --services [fuel, h`, [`${BOOK} --services [fuel, \`hull wash\``]],
  [`${BOOK} --skipper @cle`, [`${BOOK} --skipper @cleo`]],
  [`${BOOK} --channel ~logb`, [`${BOOK} --channel ~logbook`]],
  [`${BOOK} --email "ask @cle`, [`${BOOK} --email "ask @cleo`]],
  [`${BOOK} --pier \`old quay\` --berth cra`, [`${BOOK} --pier \`old quay\` --berth \`By the crane\``]],
  [`${BOOK} --email "a \\"b\\" c`, [`${BOOK} --email "a \\"b\\" c"`]],
  ['/note see ~~logb', ['/note see ~~logb']],
])('%j completes to %j', async (text, completions) => {
  // `Complete` comes without the slash, which is put back to compare whole texts. The order of the
  // rows counts too.
  expect((await parser.getSuggestions(text)).map(({ Complete }) => `/${Complete}`)).toEqual(completions);
});

test.each([
  ['/weather x', { Hint: 'No matching suggestions.', IconData: 'error' }],
  ['/ping x', { Hint: 'Parsing error', Description: 'Unable to identify argument.' }],
  ['/drill x', { Hint: 'No matching options.' }],
  ['/note Gale', { Suggestion: 'Note: "Gale"' }],
  [`${BOOK} --crew `, { Suggestion: '[', Description: 'Start building a list' }],
  [`${BOOK} --skipper zzz`, { Description: 'No user found' }],
  [`${BOOK} --berth `, { Hint: 'Dynamic select error', Description: 'Error: Choose a pier first.' }],
  [`${BOOK} --pier north --berth x`, { Description: 'No data was returned for dynamic suggestions' }],
])('the first row for %j says %j', async (text, said) => {
  expect((await parser.getSuggestions(text))[0]).toMatchObject(said);
});

test('a form is fetched once for all keystrokes, but anew after a failure and for new bindings', async () => {
  const call = vi.spyOn(client(), 'executeAppCall');
  // Only the next request fails: the first text makes one call in vain, the second makes another
  // and keeps the form, and the third makes none, hence two calls.
  await fault('POST', '/call', { status: 500 });
  expect(await parser.getSuggestions(BOOK)).toMatchObject([{ Hint: 'Parsing error' }]);
  await parser.getSuggestions(`${BOOK} `);
  await parser.getSuggestions(`${BOOK} -`);
  expect(call).toHaveBeenCalledTimes(2);
  // Fetching the bindings drops the kept forms, so the next text costs a third call.
  await apps.fetchBindings(server.url, boats.id);
  await parser.getSuggestions(BOOK);
  expect(call).toHaveBeenCalledTimes(3);
});
