/*
 * Checks what the app does with the answers of integrations: which kinds each sort of call
 * accepts, where a binding's form comes from, and where a location leads. Some tests put a fixed
 * answer in place of `executeAppCall`; others let the call travel to the test server's own app and
 * look at the stored result. Each test starts signed in, and other people act through
 * `server.signIn`.
 */
import { Linking } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { openTestApp } from '@/actions/testing/test_app';
import { getIntlShape } from '@/i18n/messages';
import { NetworkManagerSingleton as network } from '@/managers/network_manager';
import type { AppBinding } from '@/types/app';
import type { ApiChannel } from '@/types/channel';
import type { ApiPostList } from '@/types/post';
import { validateBindings } from '@/utils/integration/apps';
import { bindingCardsOf } from '@/utils/post/post_cards';
import {
  doAppFetchForm,
  doAppLookup,
  doAppSubmit,
  handleBindingClick,
  postEphemeralCallResponseForContext,
} from './apps';
import { handleGotoLocation } from './command';
import { handleDeepLink } from './deep_link';

// Vitest moves these calls above the imports, so the factories load their replacements with a
// dynamic import.
vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');
// Mocked without a factory: `handleDeepLink` does nothing but record its calls, which the last
// test reads.
vi.mock('./deep_link');

const { server, signIn, read, fault, answerAlert } = openTestApp();
const intl = getIntlShape();
const submit = { path: '/go' };

beforeEach(async () => {
  await signIn();
});

/**
 * Gives the same answer to every call made through this server's client. The returned spy shows
 * what was sent.
 */
const appAnswers = (answer: object) =>
  vi.spyOn(network.getClient(server.url), 'executeAppCall').mockResolvedValue(answer);

const unsupported = (type: string) => `App response type not supported. Response type: ${type}.`;
const NO_FORM = 'Response type is `form`, but no form was included in the response.';
const NO_URL = 'Response type is `navigate`, but no url was included in response.';

// Each row holds an answer and its outcomes for `doAppSubmit`, `doAppFetchForm` and `doAppLookup`,
// in that order. An outcome is the error's text or, on success, the type. An answer without a type
// counts as 'ok', which a submission and a lookup accept but the wish for a form doesn't.
test.each([
  [{}, ['ok', unsupported('ok'), 'ok']],
  [{ type: 'error', text: 'No berth' }, ['No berth', 'No berth', 'No berth']],
  [{ type: 'error', text: { bold: true } }, [undefined, undefined, undefined]],
  [{ type: 'form', form: { submit } }, ['form', 'form', unsupported('form')]],
  [{ type: 'form', form: { source: submit } }, [NO_FORM, NO_FORM, unsupported('form')]],
  [{ type: 'form', form: { submit, fields: 'all' } }, [NO_FORM, NO_FORM, unsupported('form')]],
  [{ type: 'navigate', navigate_to_url: '/a' }, ['navigate', unsupported('navigate'), unsupported('navigate')]],
  [{ type: 'navigate', navigate_to_url: 7 }, [NO_URL, unsupported('navigate'), unsupported('navigate')]],
  [{ type: 'call' }, [unsupported('call'), unsupported('call'), unsupported('call')]],
])('the answer %j to a submission, to the wish for a form and to a lookup', async (answer, outcomes) => {
  const send = appAnswers(answer);
  const calls = [doAppSubmit, doAppFetchForm, doAppLookup].map((call) => call(server.url, { context: {} }, intl));
  expect((await Promise.all(calls)).map(({ data, error }) => (error ? error.text : data.type))).toEqual(outcomes);
  // Of the three calls, just the submission is marked with `trackAsSubmit`.
  expect(send.mock.calls.map(([, { trackAsSubmit }]) => trackAsSubmit)).toEqual([true, false, false]);
});

test('a binding’s form is fetched where it has a source and comes back cleaned; else it opens as it is', async () => {
  const click = (binding: AppBinding) => handleBindingClick(server.url, binding, { context: {}, intl });
  // The first field's name contains a space, so cleaning drops that field and 'pier' alone comes
  // back.
  const send = appAnswers({ type: 'form', form: { submit, fields: [{ name: 'two words' }, { name: 'pier' }] } });
  expect(await click({ form: { submit } })).toEqual({ data: { type: 'form', form: { submit } } });
  // A `submit` on the binding doesn't make up for a form that has neither `submit` nor `source`.
  expect((await click({ form: {}, submit })).error?.text).toMatch('not properly formed');
  expect((await click({ form: { submit, source: { path: '/form' } } })).data?.form?.fields).toEqual([{ name: 'pier' }]);
  // Once for three clicks: the form with its own `submit` and the malformed one sent no request.
  expect(send).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ path: '/form' }), {
    trackAsSubmit: false,
  });
});

test('a card’s button reaches the server’s app, whose bot answers in the thread; a failure says why', async () => {
  const bob = await server.signIn('bob');
  const { id: channelId } = await bob.channel('showroom');
  const { posts } = await bob.ask<ApiPostList>('GET', `/channels/${channelId}/posts`);
  // Finds the card by its `app_bindings`. Its author is kept to recognise the answer further down.
  const { id = '', props, user_id } = Object.values(posts).find((post) => post.props?.app_bindings) ?? {};
  const [button = {}] = bindingCardsOf(props)[0]?.bindings ?? [];
  const press = () => handleBindingClick(server.url, button, { context: { app_id: button.app_id, post_id: id }, intl });

  const { data = {} } = await press();
  await postEphemeralCallResponseForContext(server.url, data, {
    message: data.text ?? '',
    context: { channel_id: channelId, root_id: id },
  });
  // Matching both the thread and the card's author proves that the answer is a reply and comes
  // from the same bot.
  const stored = await read(`select message from Post where root_id = '${id}' and user_id = '${user_id}'`);
  expect(stored).toEqual(['Entered in ~logbook.']);

  // Set after the first press, so that only the second one meets the failure. The server's message
  // has to show up in the error's text.
  await fault('POST', '/call', { status: 500, body: { message: 'The app is asleep.' } });
  expect((await press()).error).toEqual({ type: 'error', text: expect.stringContaining('The app is asleep.') });
});

test('the server’s app has an entry for the menu of a post, which works only on posts that one may read', async () => {
  const [menu] = validateBindings(await network.getClient(server.url).getAppsBindings());
  const [entry = {}] = menu?.bindings ?? [];
  const cleo = await server.signIn('cleo');
  const { id: open, team_id } = await cleo.channel('boats');
  // Cleo creates this private channel and adds nobody, so the app's user can't read its posts.
  const secret = await cleo.ask<ApiChannel>('POST', '/channels', {
    team_id,
    name: 'den',
    display_name: 'Den',
    type: 'P',
  });
  // Cleo writes the post, but the click is made as the user who is signed in to the app.
  const enter = async (channelId: string) => {
    const { id } = await cleo.post(channelId, 'High water');
    return handleBindingClick(server.url, entry, { context: { app_id: entry.app_id, post_id: id }, intl });
  };
  expect((await enter(open)).data?.text).toBe('Entered in ~logbook.');
  expect((await enter(secret.id)).error?.text).toMatch('permissions');
});

test('a location in the server opens in the app, another outside, and one that leads nowhere says so', async () => {
  // Stubbed, so that no address is really opened and the calls can be compared.
  const openURL = vi.spyOn(Linking, 'openURL').mockResolvedValue(undefined);
  for (const location of [
    '/harbour/channels/boats',
    '/plugins/tides/login',
    'https://example.com/tides',
    'javascript:alert(1)',
  ]) {
    // Even the location that leads nowhere returns `data: true`; its failure shows only in the
    // alert checked at the end.
    expect(await handleGotoLocation(server.url, intl, location)).toEqual({ data: true });
  }
  // The channel's path gets the server's URL in front and stays in the app. The plugin's path gets
  // it too, but goes to `openURL`.
  expect(vi.mocked(handleDeepLink).mock.calls.map(([url]) => url)).toEqual([`${server.url}/harbour/channels/boats`]);
  expect(openURL.mock.calls).toEqual([[`${server.url}/plugins/tides/login`], ['https://example.com/tides']]);
  // Polled, because the alert may appear after the call has returned.
  await expect.poll(answerAlert).toMatch('Link Error: The link could not be found on this server.');
});
