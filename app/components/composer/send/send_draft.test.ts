import { Alert } from 'react-native';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import {
  addFilesToDraft,
  readDraft,
  recoverUnsavedTexts,
  updateDraftMessage,
  updateDraftPriority,
} from '@/actions/local/draft';
import { inPostTurn } from '@/actions/local/post_turn';
import { handleDeepLink } from '@/actions/remote/deep_link';
import { fetchRolesIfNeeded } from '@/actions/remote/role';
import { openTestPosts } from '@/actions/testing/test_posts';
import { DraftText } from '@/components/composer/draft_text';
import { registerOpenText } from '@/components/composer/open_text';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { openTestStorage } from '@/database/testing/test_storage';
import { getSentTexts, interruptSavingForms, keepSentText, takeInterruptedForms } from '@/database/unsaved_text';
import { getIntlShape } from '@/i18n/messages';
import { DraftUploadManagerSingleton } from '@/managers/draft_upload_manager';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import type { ApiFileInfo } from '@/types/file';
import type { ApiPostList } from '@/types/post';
import { sendDraft } from './send_draft';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/actions/remote/deep_link');
vi.mock('@/utils/log');

const { server, getStore, getAnn, getBoats, read, fault } = openTestPosts();

let field: DraftText;
/** `alerts` receives the texts of each alert, which is answered by a button in `answers`, or else by its first one. */
let alerts: string[];
let answers: string[];

const place = () => ({ serverUrl: server.url, channelId: getBoats().id, rootId: '' });
const shown = () => field.state.value;

beforeEach(() => {
  field = new DraftText('');
  onTestFinished(registerOpenText(place(), field));
  alerts = [];
  answers = [];
  vi.spyOn(Alert, 'alert').mockImplementation((title, message, buttons = []) => {
    alerts.push(`${title}: ${message}`);
    (buttons.find(({ text = '' }) => answers.includes(text)) ?? buttons[0])?.onPress?.();
  });
});

function send(value: string, { isOutOfSight = false }: { isOutOfSight?: boolean } = {}) {
  field.type(value, 0);
  return sendDraft({ ...place(), database: getStore().database, intl: getIntlShape('en'), value, isOutOfSight });
}

const client = () => NetworkManagerSingleton.getClient(server.url);
const file = (clientId: string, id?: string): ApiFileInfo => ({ clientId, id, name: clientId, size: 1, extension: '' });
const attach = (...files: ApiFileInfo[]) => addFilesToDraft(place(), files);
const setConfig = (config: Record<string, string>) =>
  getStore().operator.handleConfigs({
    configs: Object.entries(config).map(([id, value]) => ({ id, value })),
    configsToDelete: [],
    prepareRecordsOnly: false,
  });

async function stored() {
  const draft = await readDraft(place());
  return draft && [draft.message, ...(draft.files ?? []).map(({ clientId }) => clientId)];
}

async function newestOnServer() {
  const { order, posts } = await getAnn().ask<ApiPostList>('GET', `/channels/${getBoats().id}/posts`);
  return posts[order[0] ?? ''];
}

test('a message goes out with its priority, and what was typed since stays', async () => {
  await updateDraftMessage(place(), 'hel');
  void updateDraftPriority(place(), { priority: '', requested_ack: true });
  const sent = send('hello ');
  field.appendWord('and');
  await sent;
  expect([shown(), await stored()]).toEqual(['and', undefined]);
  await expect.poll(newestOnServer).toMatchObject({ metadata: { priority: { requested_ack: true } } });
});

test.each([
  [{ AllowPersistentNotifications: 'false' }, { priority: 'urgent', requested_ack: true }],
  [{ PostAcknowledgements: 'false' }, { priority: 'urgent' }],
  [{ PostPriority: 'false' }, undefined],
])('with %j, a draft asks for no more than the server offers', async (config, left) => {
  await updateDraftPriority(place(), { priority: 'urgent', requested_ack: true, persistent_notifications: true });
  await setConfig(config);
  const createPost = vi.spyOn(client(), 'createPost');
  await send('hello');
  await expect
    .poll(() => createPost.mock.lastCall?.[0].metadata?.priority)
    .toEqual(left && { requested_ack: false, persistent_notifications: false, ...left });
  expect([alerts, shown()]).toEqual([[], '']);
});

test('a text that names an emoji becomes a reaction, and stays where there is no message for it', async () => {
  await send('+:smile: ');
  expect([alerts, shown()]).toEqual([[expect.stringMatching('couldn’t save this change')], '+:smile: ']);
  await send('hello');
  await expect.poll(() => read("select id = pending_post_id from Post where message = 'hello'")).toEqual(['0']);
  await send('+:smile: ');
  expect(shown()).toBe('');
  await expect
    .poll(newestOnServer)
    .toMatchObject({ message: 'hello', metadata: { reactions: [{ emoji_name: 'smile' }] } });
});

test('a reaction that the server refuses is a text again, in front of what was typed since', async () => {
  await send('hello');
  await expect.poll(() => read("select id = pending_post_id from Post where message = 'hello'")).toEqual(['0']);
  await fault('POST', 'reactions$', { status: 403, body: { message: 'No right' }, delay: 300 });
  await send('+:smile:');
  expect([shown(), await stored()]).toEqual(['', undefined]);
  field.appendWord('next');
  await expect.poll(() => alerts).toEqual(['Reactions – :smile:: No right']);
  expect([shown(), await stored()]).toEqual(['+:smile:\nnext', ['+:smile:']]);
});

test.each([
  ['blanks', ' \n', [], []],
  ['too much', 'x'.repeat(20_000), [], []],
  ['"No" after a lost upload', 'look', [file('lost'), file('there', 'f1')], [/post the message\?/]],
  ['a lost upload alone', ' ', [file('lost')], [/^Attachment failure: Error uploading file/]],
])('%s sends nothing and keeps the draft', async (_, text, files, told) => {
  await attach(...files);
  await send(text);
  expect([shown(), await stored()]).toEqual([text, ['', ...files.map(({ clientId }) => clientId)]]);
  expect(alerts).toEqual(told.map((alert) => expect.stringMatching(alert)));
});

test('"Yes" after a lost upload sends the other files', async () => {
  const createPost = vi.spyOn(client(), 'createPost');
  answers = ['Yes'];
  await attach(file('lost'), file('there', 'f1'));
  await send('');
  expect(await stored()).toBeUndefined();
  await expect.poll(() => createPost.mock.lastCall?.[0].file_ids).toEqual(['f1']);
});

test('files wait in the draft while the server takes none', async () => {
  await setConfig({ EnableFileAttachments: 'false' });
  await attach(file('photo', 'f1'));
  await send('');
  expect(alerts).toEqual(['Message not sent: File uploads from mobile are disabled.']);
  answers = ['Yes'];
  await send('look');
  expect([shown(), await stored()]).toEqual(['', ['', 'photo']]);
  await expect.poll(newestOnServer).toMatchObject({ message: 'look', file_ids: [] });
});

test('what was typed while a question stood stays, though the composer has closed since', async () => {
  answers = ['Yes'];
  await attach(file('lost'), file('there', 'f1'));
  const sent = send('look');
  await updateDraftMessage(place(), 'look out');
  await sent;
  expect(await stored()).toEqual([' out']);
});

test('a message that can’t be stored comes back, in front of what was typed since', async () => {
  vi.spyOn(getStore().operator, 'handlePosts').mockImplementationOnce(async () => {
    await expect.poll(shown).toBe('second');
    throw new Error('The disk is full');
  });
  await attach(file('photo', 'f1'));
  const sent = send('first');
  await expect.poll(shown).toBe('');
  field.appendWord('second');
  await sent;
  expect([shown(), await stored()]).toEqual(['first\nsecond', ['first', 'photo']]);
});

test('until a message is stored, the next start has its text, and its draft the rest', async () => {
  openTestStorage();
  await attach(file('photo', 'f1'));
  let store = () => {};
  void inPostTurn(server.url, () => new Promise<void>((resolve) => (store = resolve)));
  const sent = send('hello');
  await expect.poll(shown).toBe('');
  expect(getSentTexts(server.url)).toMatchObject([{ ...place(), value: 'hello' }]);
  expect(await read('select files from Draft')).toEqual([expect.stringContaining('photo')]);
  store();
  await sent;
  expect([getSentTexts(server.url), await stored()]).toEqual([[], undefined]);
  expect(await read('select message from Post where id = pending_post_id')).toEqual(['hello']);
});

test('texts that were sent when the app ended are drafts again, unless they were stored', async () => {
  openTestStorage();
  await send('stored');
  const [storedId = ''] = await read("select pending_post_id from Post where message = 'stored'");
  await updateDraftMessage(place(), 'on');
  const sent = { ...place(), storedText: '' };
  keepSentText({ ...sent, pendingId: storedId, value: 'stored' });
  keepSentText({ ...sent, pendingId: 'me:1', value: 'one' });
  keepSentText({ ...sent, pendingId: 'me:2', value: 'two', storedText: 'on' });
  await recoverUnsavedTexts(server.url);
  expect([await stored(), getSentTexts(server.url)]).toEqual([['one\ntwo'], []]);
});

test.each([
  ['plugin.message_will_be_posted.dismiss_post', 'No swearing'],
  ['api.post.create_post.root_id.app_error', 'Original Message Deleted'],
])('a message that the server will never take (%s) comes back, with the reason', async (id, reason) => {
  const body = { id, message: 'No swearing' };
  await fault('POST', 'posts$', { status: 400, body });
  await attach(file('photo', 'f1'));
  await send('barnacles');
  await expect.poll(stored).toEqual(['barnacles', 'photo']);
  await expect.poll(() => [alerts, shown()]).toEqual([[`Error: ${reason}`], 'barnacles']);
});

test('who sends a draft from elsewhere is told why it can’t be sent yet', async () => {
  await send('x'.repeat(20_000), { isOutOfSight: true });
  const uploading = file('photo');
  await attach(uploading);
  DraftUploadManagerSingleton.prepareUpload(place(), uploading, new Promise(() => {}));
  await send('look', { isOutOfSight: true });
  DraftUploadManagerSingleton.reset();
  expect(alerts).toEqual([expect.stringContaining('too long'), 'Message not sent: Uploading... (0%)']);
});

test('a command takes only its own text, and only when it has run', async () => {
  await attach(file('photo', 'f1'));
  await send('/nonsense x');
  expect([alerts, shown()]).toEqual([[expect.stringMatching(/^Error Executing Command/)], '/nonsense x']);

  await send('/me looks');
  expect([shown(), await stored()]).toEqual(['', ['', 'photo']]);

  await fault('POST', 'commands/execute', { delay: 300 });
  const slow = send('/me waits');
  await expect.poll(stored).toEqual(['/me waits', 'photo']);
  await send('/me waits', { isOutOfSight: true });
  expect(alerts.at(-1)).toMatch(/^Sending/);
  field.appendWord('no more');
  await updateDraftMessage(place(), shown());
  await slow;
  expect([shown(), await stored()]).toEqual([' no more', [' no more', 'photo']]);
});

test('if the app ends while a command runs, its next start tells of it', async () => {
  openTestStorage();
  const told = () => {
    interruptSavingForms(server.url); // as if these notes were of an earlier page
    return takeInterruptedForms(server.url).map(({ screen }) => screen);
  };
  let seen: unknown[] = [];
  vi.spyOn(client(), 'executeCommand').mockImplementationOnce(async () => {
    seen = told();
    return {};
  });
  await send('/deploy secret');
  expect([seen, told()]).toEqual([[{ options: { topBar: { title: { text: '/deploy' } } } }], []]);
});

test('a command leads to its channel, but takes nobody away who has opened another meanwhile', async () => {
  const [answer, { operator }] = [vi.spyOn(client(), 'executeCommand'), getStore()];
  await setCurrentChannelId(operator, getBoats().id);
  answer.mockImplementationOnce(async () => {
    await setCurrentChannelId(operator, 'elsewhere');
    return { goto_location: '/harbour/channels/events' };
  });
  await send('/join ~events');
  answer.mockResolvedValueOnce({ goto_location: '/harbour/channels/logbook' });
  await send('/join ~logbook');
  await expect
    .poll(() => vi.mocked(handleDeepLink).mock.calls.map(([url]) => url))
    .toEqual([expect.stringMatching(/logbook$/)]);
});

test.each([
  ['/ME  Looks \u2014up ', '/me Looks --up'],
  ['/code\nSELECT Name ', '/code \nSELECT Name'],
  ['/away', '/away '],
])('the command %j reaches the server as %j', async (typed, command) => {
  const execute = vi.spyOn(client(), 'executeCommand').mockResolvedValue({});
  await send(typed);
  expect(execute.mock.lastCall?.[0]).toBe(command);
});

test.each([
  [6, '@here @all', /notifications to 5 people/],
  [6, '@here', /up to 5 people/],
  [6, '`@all`', undefined],
  [5, '@all', undefined],
])('with %i members, %j asks %s', async (member_count, text, question) => {
  await setConfig({ EnableConfirmNotificationsToChannel: 'true' });
  await fetchRolesIfNeeded(server.url, ['channel_user']);
  const channelInfos = [{ id: getBoats().id, member_count }];
  await getStore().operator.handleChannelInfo({ channelInfos, prepareRecordsOnly: false });
  await send(text);
  expect([alerts, shown()]).toEqual(question ? [[expect.stringMatching(question)], text] : [[], '']);
});

test.each([
  ['an error', { status: 500, times: 9 }, /entire channel: $/],
  ['their number', {}, /notifications to 23 people/],
])(
  'before "@all" to unknown members the server is asked, and %s leads to the question',
  async (_, trouble, question) => {
    await setConfig({ EnableConfirmNotificationsToChannel: 'true' });
    await fetchRolesIfNeeded(server.url, ['channel_user']);
    const channelInfos = [{ id: getBoats().id, member_count: 0 }];
    await getStore().operator.handleChannelInfo({ channelInfos, prepareRecordsOnly: false });
    await fault('GET', 'stats$', trouble);
    await send('@all');
    expect([alerts, shown()]).toEqual([[expect.stringMatching(question)], '@all']);
  },
);

test.each([
  ['_@Zoe', /every 5 minutes/],
  ['@nobody', /no recipients mentioned/],
  ['@zoe @uma @vic and @zoe', /maximum of 2 recipients. There are 3/],
  ['@zoe @all', /Cannot use @channel/],
])('persistent notifications for %j: %s', async (text, alert) => {
  await setConfig({ PersistentNotificationIntervalMinutes: '5', PersistentNotificationMaxRecipients: '2' });
  await updateDraftPriority(place(), { priority: 'urgent', persistent_notifications: true });
  await send(text);
  expect([alerts, shown()]).toEqual([[expect.stringMatching(alert)], text]);
});
