/*
 * Runs the whole composer in a browser, over a test database and a client that refuses to create
 * posts. The tests type real keys and then look in three places: the field, the stored draft and
 * the texts kept in local storage. Many of them are about order, so they hold up a queue or an
 * answer, act meanwhile, and then let go. The variables below are filled anew before each test,
 * and the helpers read them when called.
 */
import { keepFiles } from '@platform/media/pickers';
import { alertQueue } from '@platform/react_native/alert';
import { Freeze } from '@platform/react_native/Freeze';
import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, type MockInstance, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import {
  addFilesToDraft,
  readDraft,
  recoverUnsavedTexts,
  updateDraftMessage,
  updateDraftPriority,
} from '@/actions/local/draft';
import { executeCommand } from '@/actions/remote/command';
import { userTyping } from '@/actions/websocket/user';
import type { Client } from '@/client/rest/client';
import { Autocomplete } from '@/components/autocomplete/Autocomplete';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { whenDrawn } from '@/components/testing/when_drawn';
import { Events } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { RoleModel } from '@/database/models/role';
import { newChannel, newRecord, save } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { forgetUnsavedTexts, getUnsavedTexts, keepUnsavedText } from '@/database/unsaved_text';
import { ExtraKeyboardProvider } from '@/hooks/extra_keyboard';
import { inTurn } from '@/utils/async/in_turn';
import { setLogSink } from '@/utils/log';
import { PostDraft } from './PostDraft';
import { QuickAction } from './quick_action/QuickAction';

// With `spy` the real functions still run, but their calls are recorded and a test can replace a
// single answer.
vi.mock('@platform/media/pickers', { spy: true });
vi.mock('@/actions/remote/command', { spy: true });
vi.mock('@/actions/websocket/user', { spy: true });
// Draws nothing. The tests read the props it receives and call them as a pick from the list would.
vi.mock('@/components/autocomplete/Autocomplete', () => ({ Autocomplete: vi.fn(() => null) }));
vi.mock('./quick_action/QuickAction', { spy: true });

let server: Awaited<ReturnType<typeof openTestServer>>;
let boats: ChannelModel;
let createPost: MockInstance<Client['createPost']>;

beforeEach(async () => {
  // The module mocks outlive a test, so calls recorded by an earlier one would otherwise be
  // counted again.
  vi.clearAllMocks();
  setLogSink(() => {});
  server = await openTestServer();
  // No post gets through, but each attempt is recorded, and that is what `sent` reads.
  createPost = vi.spyOn(server.client, 'createPost').mockRejectedValue(new Error('offline'));
  const { database, operator } = server;
  // The role 'writer' is linked by its name to the record saved below, which grants 'create_post'.
  await operator.handleUsers({ users: [apiUser('me', { roles: 'writer' })], prepareRecordsOnly: false });
  boats = newChannel(database, 'c1', { displayName: 'Boats', type: 'O' });
  const role = newRecord<RoleModel>(database, 'Role', { id: 'r1', name: 'writer', permissions: ['create_post'] });
  const memberships = ['c1', 'c2'].map((id) => newRecord<MyChannelModel>(database, 'MyChannel', { id }));
  await save(database, boats, newChannel(database, 'c2', { displayName: 'Docks', type: 'O' }), role, ...memberships);
});
// The composer is unmounted first, since it may still store its text as it goes, and that needs
// the open database. Alerts and unsaved texts are kept outside the server, so they are cleared
// separately.
afterEach(async () => {
  await cleanup();
  alertQueue.reset();
  forgetUnsavedTexts(SERVER);
  await server.close();
});

/**
 * By default this is the composer of Boats itself; a `rootId` makes it a reply to a thread.
 * `freeze` acts as a screen that covers this one.
 */
const composer = (channelId = 'c1', { rootId = '', freeze = false } = {}) =>
  server.frame(
    <ExtraKeyboardProvider>
      <Freeze freeze={freeze}>
        <PostDraft canShowPostPriority channelId={channelId} rootId={rootId} containerHeight={600} />
      </Freeze>
    </ExtraKeyboardProvider>,
  );
/**
 * A locator looks its element up at each use, so this one also finds the field after it was
 * mounted again.
 */
const field = page.getByRole('textbox', { name: 'Write to Boats' });
const button = (name: string) => page.getByRole('button', { name });
/**
 * Undefined means that there is no draft. An emptied draft reads that way too.
 */
const stored = async (channelId = 'c1') => (await readDraft({ serverUrl: SERVER, channelId, rootId: '' }))?.message;
/**
 * A post outside a thread has an empty root, so 'ahoy' in the channel reads ':ahoy'.
 */
const sent = () => createPost.mock.calls.map(([post]) => `${post.root_id}:${post.message}`);
/**
 * The props of the latest render, or undefined before the first.
 */
const suggestions = () => vi.mocked(Autocomplete).mock.lastCall?.[0];

async function write(keys: string, into = field) {
  await into.click();
  await userEvent.keyboard(keys);
}

/** Delays reading and writing the draft of Boats until the returned function is called. */
function holdDraft() {
  let release = () => {};
  // The executor runs at once, so `release` is already the real function when it is returned.
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  // The key ends in a space because the root id that would follow is empty. It has to equal the
  // key under which the draft of Boats is read and written, or nothing would be held up.
  void inTurn('draft', `${SERVER} c1 `, () => held);
  // Lets go even if the test fails, so that the queue doesn't stay blocked for the next one.
  onTestFinished(release);
  return release;
}

/**
 * The second event brings the page back, as the test goes on with it.
 */
function hidePage() {
  window.dispatchEvent(new Event('pagehide'));
  window.dispatchEvent(new Event('pageshow'));
}

// Two composers are on the page, and the text in the first must not be sent. The caret moves left
// from the end of 'abcd' to between b and c, so the line break and the dash give 'ab\n-cd'.
test('Enter sends from the field that is written in, and Shift+Enter breaks the line at the caret', async () => {
  await updateDraftMessage({ serverUrl: SERVER, channelId: 'c1', rootId: '' }, 'for the channel');
  await render(composer());
  await expect.element(field).toBeVisible();
  await render(composer('c1', { rootId: 'p1' }));
  const reply = page.getByRole('textbox', { name: 'Reply to this thread...' });
  await write('abcd{ArrowLeft}{ArrowLeft}{Shift>}{Enter}{/Shift}-{Enter}', reply);
  await expect.element(reply).toHaveValue('');
  await expect.poll(sent).toEqual(['p1:ab\n-cd']);
});

test('each channel keeps its text, also for whoever returns before it is stored', async () => {
  await updateDraftMessage({ serverUrl: SERVER, channelId: 'c2', rootId: '' }, 'moor');
  const screen = await render(composer());
  await write('sail');
  // From here on, 'sail' can't reach the database, and the draft of Boats can't be read from it
  // either.
  const release = holdDraft();
  await screen.rerender(composer('c2'));
  await expect.element(page.getByRole('textbox', { name: 'Write to Docks' })).toHaveValue('moor');
  await screen.rerender(composer('c1'));
  // Gives the composer time to go wrong with the old draft before the queue moves on.
  await new Promise((resolve) => setTimeout(resolve, 100));
  release();
  await expect.element(field).toHaveValue('sail');
  expect([await stored('c1'), await stored('c2')]).toEqual(['sail', 'moor']);
});

test('what is typed is stored when the window becomes a tablet’s, before the field of another screen takes over', async () => {
  await render(composer());
  await write('sail');
  // Registered before the change, so that the size is restored even if the test fails.
  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(1024, 768);
  await expect.poll(() => stored()).toBe('sail');
});

// With `deleteAt` 0 the composer appears, with 1 the notice. Either must take up the same height
// before and after the draft is read.
test.each([
  ['the composer', 0, field],
  ['the notice of an archived channel', 1, button('Close Channel')],
])('%s has its room while the draft is read', async (_, deleteAt, shown) => {
  await server.database.write(() => boats.update((channel) => Object.assign(channel, { deleteAt })), 'archive');
  const release = holdDraft();
  const { container } = await render(composer());
  // While the draft is held, the composer has only its reserved space and no field to look for, so
  // the height is polled.
  if (deleteAt)
    await expect.element(shown).toBeVisible(); // a notice doesn't wait for the draft
  else await expect.poll(() => container.offsetHeight).toBeGreaterThan(0);
  const room = container.offsetHeight;
  release();
  // Reading takes its turn in the same queue, so the held turn is over when this resolves.
  await readDraft({ serverUrl: SERVER, channelId: 'c1', rootId: '' });
  await expect.element(shown).toBeVisible();
  expect(container.offsetHeight).toBe(room);
});

test('a text that is sent while its field is left does not come back', async () => {
  const screen = await render(composer());
  await write('ahoy');
  const release = holdDraft();
  // Tab leaves the field right after sending, while the draft is still held. Storing the text on
  // leaving must not bring back what was sent.
  await userEvent.keyboard('{Enter}{Tab}');
  await screen.unmount();
  release();
  await expect.poll(sent).toEqual([':ahoy']);
  expect(await stored()).toBeUndefined();
});

test('what is sent while an earlier message is being stored follows on it, and what is typed then stays', async () => {
  await render(composer());
  let store = () => {};
  // Holds up the queue in which posts are stored, so that the first message is still under way
  // while the next are typed.
  void inTurn('posts', SERVER, () => new Promise<void>((resolve) => (store = resolve)));
  // The second Enter comes while 'one' is being stored, and must not send it twice.
  await write('one{Enter}{Enter}');
  await expect.element(field).toHaveValue('');
  // The space before 'three' is kept in what is sent. 'four' has no Enter after it and so has to
  // stay in the field.
  await write('two{Enter} three{Enter}four');
  store();
  await expect.poll(sent).toEqual([':one', ':two', ': three']);
  await expect.element(field).toHaveValue('four');
});

test('a message waits for a pasted file that is still being copied', async () => {
  let end = () => {};
  const copying = new Promise<void>((resolve) => (end = resolve));
  // The copy ends with no files kept and no failures, so that afterwards only the text is left to
  // send.
  vi.mocked(keepFiles).mockReturnValueOnce(copying.then(() => ({ kept: [], failures: [] })));
  await render(composer());
  await write('look');
  const clipboardData = new DataTransfer();
  clipboardData.items.add(new File(['a'], 'a.txt'));
  field.element().dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  await expect.element(button('Send message')).toBeDisabled();
  // Enter must not get round the disabled button: the text is still in the field when the copy
  // ends.
  await userEvent.keyboard('{Enter}');
  end();
  await expect.element(button('Send message')).toBeEnabled();
  await expect.element(field).toHaveValue('look');
});

test('a slow command takes its text, and no more, out of a composer that has opened since', async () => {
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // Only the first command waits for `answer`, so its text is still in the composer when the user
  // comes back.
  vi.mocked(executeCommand).mockReturnValueOnce(answered.then(() => ({ data: {} })));
  const screen = await render(composer());
  await write('/me waits{Enter}');
  await screen.rerender(composer('c2'));
  // Watching starts before the switch back, so that the drawing it waits for can't be missed.
  const isBack = whenDrawn(() => field.elements().some((shown) => 'value' in shown && shown.value === '/me waits'));
  await screen.rerender(composer('c1'));
  await isBack;
  // Nothing more is sent while the command runs. Its answer takes '/me waits' away, and '
  // now\nthen', which was typed meanwhile, stays.
  await userEvent.type(field, '{Enter} now{Enter}then');
  await expect.element(button('Send message')).toBeDisabled();
  answer();
  await expect.element(field).toHaveValue(' now\nthen');
  await expect.element(button('Send message')).toBeEnabled();
});

test('a composer in which nothing was typed leaves the draft to whoever changed it', async () => {
  await updateDraftMessage({ serverUrl: SERVER, channelId: 'c1', rootId: '' }, 'deleted from the list of drafts');
  const screen = await render(composer());
  await expect.element(field).toBeVisible();
  // Empties the draft from outside while the composer is open. Unmounting must not write the old
  // text back, as nobody typed here.
  await updateDraftMessage({ serverUrl: SERVER, channelId: 'c1', rootId: '' }, '');
  await screen.unmount();
  expect(await stored()).toBeUndefined();
});

test('a channel that is archived under the writer says so, and keeps the text', async () => {
  await render(composer());
  await write('just a');
  // The new `deleteAt` replaces the field by the notice, so the text has to be stored as the field
  // goes.
  await server.database.write(() => boats.update((channel) => Object.assign(channel, { deleteAt: 1 })), 'archive');
  await expect.element(button('Close Channel')).toBeVisible();
  expect(await stored()).toBe('just a');
});

test.each([
  ['the page is hidden', hidePage],
  ['the session ends', () => void DeviceEventEmitter.emit(Events.SERVER_LOGOUT, { serverUrl: SERVER })],
])('when %s, the text is in local storage at once, and until the database has it', async (_, leave) => {
  await render(composer());
  await write('half a');
  const release = holdDraft();
  leave();
  // Nothing is awaited between leaving and this line, and the database is held up. Only a write to
  // local storage within the event itself can pass.
  expect(getUnsavedTexts(SERVER)).toMatchObject([{ channelId: 'c1', rootId: '', message: 'half a' }]);
  release();
  // The copy is dropped only after the database has the text, so there is no moment at which
  // neither has it.
  await expect.poll(() => getUnsavedTexts(SERVER)).toEqual([]);
  expect(await stored()).toBe('half a');
});

test('what is typed is in local storage before the app ends without a sign, and not once it is sent', async () => {
  await render(composer());
  await write('half a');
  // No event tells of the end here, so the text has to get there by itself while the page is open,
  // within three seconds.
  await expect.poll(() => getUnsavedTexts(SERVER), { timeout: 3000 }).toMatchObject([{ message: 'half a' }]);
  await userEvent.keyboard('{Enter}');
  await expect.poll(sent).toEqual([':half a']);
  // An entry with an empty text may remain after sending, hence the filter.
  expect(getUnsavedTexts(SERVER).filter(({ message }) => message)).toEqual([]);
});

test('a text that is sent as the page is hidden does not wait for the next start', async () => {
  await render(composer());
  await write('ahoy');
  // The draft can't be removed yet when the page is hidden, so the sent text must not be saved as
  // unsent in its place.
  const release = holdDraft();
  await userEvent.keyboard('{Enter}');
  hidePage();
  release();
  await expect.poll(sent).toEqual([':ahoy']);
  expect([await stored(), getUnsavedTexts(SERVER).filter(({ message }) => message)]).toEqual([undefined, []]);
});

// `msLater` dates the unsaved text against the draft. A later one replaces the draft, and an empty
// one ends it. An earlier one is put before it, 'earlier\nlater', unless the draft already
// contains it, as 'half a word' does 'half'.
test.each([
  ['replaces an older draft', 'half', 'half a word', 1000, 'half a word'],
  ['ends an older draft if it was emptied', 'half', '', 1000, undefined],
  ['stands before what was written since', 'later', 'earlier', -1000, 'earlier\nlater'],
  ['is not doubled in what was written since', 'half a word', 'half', -1000, 'half a word'],
])('an unsaved text %s', async (_, draft, unsaved, msLater, joined) => {
  await updateDraftMessage({ serverUrl: SERVER, channelId: 'c1', rootId: '' }, draft);
  // The clock is false only while the unsaved text is kept, and right again when it is recovered.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + msLater);
  keepUnsavedText({ serverUrl: SERVER, channelId: 'c1', rootId: '' }, unsaved);
  clock.mockRestore();
  await recoverUnsavedTexts(SERVER);
  expect([await stored(), getUnsavedTexts(SERVER)]).toEqual([joined, []]);
});

test('an unsaved text replaces its draft though the clock was put back since', async () => {
  const place = { serverUrl: SERVER, channelId: 'c1', rootId: '' };
  await updateDraftMessage(place, 'half a wrod');
  // An hour back. Unlike in the rows above, the clock is still back during the recovery, and then
  // the unsaved text counts as the newer one in spite of its time.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 3_600_000);
  keepUnsavedText(place, 'half a word');
  await recoverUnsavedTexts(SERVER);
  clock.mockRestore();
  expect(await stored()).toBe('half a word');
});

test('the caret and the suggestions follow a draft, a pick, the @ button and a mention from elsewhere', async () => {
  await updateDraftMessage({ serverUrl: SERVER, channelId: 'c1', rootId: '' }, 'hi ＠a now');
  await render(composer());
  await expect.element(button('Run a command')).toBeDisabled();
  field.element().focus();
  // From the end at 9, four steps left lead to 5, just after the a. Delete takes the space and the
  // next key puts it back, which leaves the same text with the caret at 6.
  await userEvent.keyboard('{ArrowLeft>4/}{Delete} ');
  expect(suggestions()).toMatchObject({ value: 'hi ＠a now', cursorPosition: 6 });
  suggestions()?.updateValue('hi @ann now', 8);
  await userEvent.keyboard('go');

  await button('Mention someone').click();
  expect(suggestions()).toMatchObject({ value: 'hi @ann gonow @', cursorPosition: 15 });
  // Moves the caret to the start and the focus out of the field, so that the mention below has to
  // bring both back.
  await userEvent.keyboard('{Backspace}{Home}{Tab}');
  DeviceEventEmitter.emit(Events.SEND_TO_POST_DRAFT, { location: 'Thread', text: '@eve' });
  DeviceEventEmitter.emit(Events.SEND_TO_POST_DRAFT, { location: 'Channel', text: '@bob' });
  await userEvent.keyboard('!');
  await expect.element(field).toHaveValue('hi @ann gonow @bob !');
});

test('the caret stays where it was while the screen is covered', async () => {
  const screen = await render(composer());
  await write('ab');
  // Covers the screen and uncovers it again. The next key is typed without a click, so focus and
  // caret must both have come back.
  await screen.rerender(composer('c1', { freeze: true }));
  await screen.rerender(composer('c1'));
  await userEvent.keyboard('c');
  await expect.element(field).toHaveValue('abc');
});

test('a keystroke leaves the buttons alone', async () => {
  await render(composer());
  await write('a');
  expect(QuickAction).toHaveBeenCalled();
  // Forgets the renders up to the first letter. That one may change the buttons, since a command
  // can only be started in an empty field.
  vi.mocked(QuickAction).mockClear();
  await userEvent.keyboard('hoy');
  expect(QuickAction).not.toHaveBeenCalled();
});

test('on a narrow or zoomed page the button that sends keeps its size, and all others stay in reach', async () => {
  onTestFinished(() => page.viewport(414, 896));
  await render(composer());
  await write('Ahoy');
  const send = button('Send message').element();
  const { width } = send.getBoundingClientRect();
  // At each width, the element at the middle of a button has to belong to that same button. One
  // that is covered or lies off the page fails this.
  for (const window of [240, 180]) {
    await page.viewport(window, 640);
    const buttons = page.getByRole('button').elements();
    const underFinger = buttons.map((one) => {
      const { left, top, width, height } = one.getBoundingClientRect();
      return document.elementFromPoint(left + width / 2, top + height / 2)?.closest('button');
    });
    expect(underFinger).toEqual(buttons);
    expect(send.getBoundingClientRect().width).toBe(width);
  }
});

test('a text that is too long is told of once each time, and cannot be sent', async () => {
  await server.setConfig({ MaxPostSize: '3' });
  // Takes the alert away as it reads it, so each call tells only of what came since the last.
  const shown = () => {
    const alert = alertQueue.first();
    alertQueue.reset();
    return alert?.message;
  };
  await render(composer());
  // The spaces around the text don't count, so this is 3 of 3 characters. The d makes it 4 and
  // alerts, but the e after it doesn't alert again.
  await write(' abc ');
  expect(shown()).toBeUndefined();
  await userEvent.keyboard('{Backspace}de');
  expect(shown()).toBe('Your current message is too long. Current character count: 4/3');
  await userEvent.keyboard('f');
  expect(shown()).toBeUndefined();
  await expect.element(button('Send message')).toBeDisabled();
  // Goes back to ' abc', which is allowed, and over the limit once more, which has to alert anew.
  await userEvent.keyboard('{Backspace>3/}d');
  expect(shown()).toContain('4/3');

  await userEvent.keyboard('{Backspace>2/}');
  // Now the limit falls below a text that is already there, which has 2 characters. The alert
  // comes when the user returns to the field.
  await server.setConfig({ MaxPostSize: '1' });
  await expect.element(button('Send message')).toBeDisabled();
  field.element().blur();
  await userEvent.click(field);
  expect(shown()).toContain('2/1');
});

test('a chosen priority neither shows nor blocks while the server doesn’t offer it', async () => {
  const on = { PostPriority: 'true', PostAcknowledgements: 'true', AllowPersistentNotifications: 'true' };
  const priority = { priority: 'urgent', persistent_notifications: true } as const;
  await updateDraftMessage({ serverUrl: SERVER, channelId: 'c1', rootId: '' }, 'hello');
  await updateDraftPriority({ serverUrl: SERVER, channelId: 'c1', rootId: '' }, priority);
  await server.setConfig(on);
  await render(composer());
  const label = page.getByText('URGENT');
  const question = page.getByText('Recipients must be @mentioned');
  await expect.element(question).toBeVisible();
  await expect.element(button('Send message')).toBeDisabled();

  // Only the persistent notifications are withdrawn, so the question goes and sending is possible,
  // while the label stays.
  await server.setConfig({ AllowPersistentNotifications: 'false' });
  await expect.element(button('Send message')).toBeEnabled();
  expect([label.elements().length, question.elements().length]).toEqual([1, 0]);
  await server.setConfig({ PostPriority: 'false' });
  await expect.element(label).not.toBeInTheDocument();
  // The choice was never made again, so seeing the question once more proves that it was kept in
  // the draft.
  await server.setConfig(on);
  await expect.element(question).toBeVisible();
});

// Either setting alone is enough to silence the notice of typing.
test.each([
  [{}, 1],
  [{ EnableUserTypingMessages: 'false' }, 0],
  [{ MaxNotificationsPerChannel: '0' }, 0],
])('with %o the others hear of typing %i times', async (config, times) => {
  // The row's own values come last and override these. With 60000 ms between updates, the four
  // letters of 'ahoy' give one call.
  await server.setConfig({
    EnableUserTypingMessages: 'true',
    MaxNotificationsPerChannel: '1000',
    TimeBetweenUserTypingUpdatesMilliseconds: '60000',
    ...config,
  });
  await render(composer());
  await write('ahoy');
  expect(vi.mocked(userTyping).mock.calls).toEqual(Array(times).fill([SERVER, 'c1', '']));
});

test('a draft that is full of files takes no more, and a server may take none', async () => {
  // Spreading the string gives five files, which is exactly the limit.
  const files = [...'abcde'].map((id) => ({ id, clientId: id, name: `${id}.txt`, extension: 'txt', size: 1 }));
  await addFilesToDraft({ serverUrl: SERVER, channelId: 'c1', rootId: '' }, files);
  await render(composer());
  await button('Attach a file').click();
  // A full draft leaves the button in use and explains itself on a press, whereas a server that
  // takes no files disables the buttons.
  expect(alertQueue.first()?.message).toBe('Uploads limited to 5 files maximum.');
  await server.setConfig({ EnableMobileFileUpload: 'false' });
  await expect.element(button('Open the camera')).toBeDisabled();
});
