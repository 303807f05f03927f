/*
 * Runs the call's screens in a browser: tests change the call's state through its store actions,
 * click buttons by name, and read the words on screen or the stack of screens. `openCall` puts the
 * device into a call and has to run before the state of that call is changed. Failing and
 * succeeding requests are faked on the test server's client. The stores and the alerts are shared
 * by the tests, so they are reset after each one.
 */
import { alertQueue } from '@platform/react_native/alert';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  setCallForChannel,
  setCallScreenOn,
  setCalls,
  setCaptioningState,
  setConfig,
  setRaisedHand,
  setRecordingState,
  setUserMuted,
  userLeftCall,
} from '@/calls/actions/call_state';
import {
  changeCurrentCallIn,
  myselfLeftCall,
  newCurrentCall,
  receivedCaption,
  setAudioDeviceInfo,
  setUserVoiceOn,
} from '@/calls/actions/current_call';
import { resetCallsStores } from '@/calls/state/stores';
import { callIn } from '@/calls/testing/test_calls';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { newPost, openTestOperator, save } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { goToScreen } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import { UserProfile } from '@/screens/user_profile/UserProfile';
import { CallScreen } from './call_screen/CallScreen';
import { HostControls } from './host_controls/HostControls';
import { ParticipantsList } from './participants/ParticipantsList';

const { getServer, show } = openTestPostScreens({
  [Screens.BOTTOM_SHEET]: BottomSheet,
  [Screens.CALL]: CallScreen,
  [Screens.CALL_HOST_CONTROLS]: HostControls,
  [Screens.CALL_PARTICIPANTS]: ParticipantsList,
  [Screens.USER_PROFILE]: UserProfile,
  // A plain text is enough to tell that the thread was opened, and with which `rootId`.
  [Screens.THREAD]: ({ rootId }: { rootId: string }) => `thread of ${rootId}`,
});
// Without this, a call or an open alert of one test would still be there in the next.
afterEach(() => {
  resetCallsStores();
  alertQueue.reset();
});

const CALL = { serverUrl: SERVER, channelId: 'c1' };
/**
 * Begun at 2 and not ended. Tests vary it: `start_at` 0 is requested but not begun, and `end_at` 3
 * is over. It serves captioning too, which is on while `start_at` is greater than `end_at`.
 */
const RUNNING = { init_at: 1, start_at: 2, end_at: 0 };
/**
 * The topmost screen comes first, so `[CALL, HOME]` means that no sheet lies over the call.
 */
const screens = () => NavigationStoreSingleton.getScreensInStack();
/**
 * Icons are characters of an icon font in Unicode's private use area and so part of `textContent`.
 * Removing them leaves the words.
 */
const words = (element: Element) => element.textContent.replace(/\p{Private_Use}/gu, '');
/**
 * Returns a function, so that `expect.poll` reads the buttons anew at each try. A button with
 * nothing but an icon ends up without words and is dropped.
 */
const buttonsOf = (name: string) => () =>
  page.getByRole('dialog', { name, exact: true }).getByRole('button').elements().map(words).filter(Boolean);

/** Opens a call in which this device has the session "me1". The user of session "bob1" isn't in the database. */
async function openCall(hostId: string, serverUrl = SERVER) {
  await setCalls(serverUrl, 'me', { calls: {}, enabled: {} });
  setConfig(serverUrl, { EnableRecordings: true, HostControlsAllowed: true });
  const place = { serverUrl, channelId: 'c1' };
  newCurrentCall(place, 'me');
  // "me1" and "me2" are two sessions of the user "me". `hostId` names a user, so with the host
  // "me" both of them are the host's.
  setCallForChannel(place, {
    call: callIn('c1', { sessionIds: ['me1', 'me2', 'ann1', 'bob1'], values: { hostId, threadId: 'p1' } }),
  });
  // Makes "me1" the session of this device, which leaves "me2" as the user's second device.
  changeCurrentCallIn(place, () => ({ connected: true, mySessionId: 'me1', micPermissionsErrorDismissed: true }));
  await show();
  await goToScreen(Screens.CALL, 'Call');
  // Waits for the controls, so that a test doesn't act before the call is on screen.
  await expect.element(button('Leave')).toBeVisible();
}

// The cases cover a participant who isn't the host, then the host without a recording, with one
// requested but not begun, and with one that has ended.
test.each([
  ['ann', undefined, ['Call Thread', 'Show live captions']],
  ['me', undefined, ['Record', 'Call Thread', 'Show live captions']],
  ['me', { ...RUNNING, start_at: 0 }, ['Stop Recording', 'Call Thread', 'Show live captions']],
  ['me', { ...RUNNING, end_at: 3 }, ['Record', 'Call Thread', 'Show live captions']],
])('with the host %s and the recording %j the menu offers %j', async (hostId, recording, rows) => {
  await openCall(hostId);
  // Checked before captioning starts, when a participant who isn't the host has a button straight
  // to the thread. With captioning on, both kinds of user open "More".
  await expect.element(button(hostId === 'me' ? 'More' : 'Thread')).toBeVisible();
  if (recording) setRecordingState(CALL, recording);
  setCaptioningState(CALL, RUNNING);
  await button('More').click();
  await expect.poll(buttonsOf('Options')).toEqual(rows);
});

test('captions name their speakers, and end with the captioning, which takes their switch along', async () => {
  await openCall('ann');
  setCaptioningState(CALL, RUNNING);
  await button('More').click();
  await button('Show live captions').click();
  const band = page.getByTestId('call.captions');
  await expect.element(band).toBeInTheDocument();

  const say = (sessionId: string, text: string) => receivedCaption(CALL, { sessionId, userId: '', text });
  // The later caption of "ann1" replaces the earlier one in its place, so "hello" stays ahead of
  // "bye". No session "gone" is in the call, hence "Someone".
  say('ann1', 'hel');
  say('gone', 'bye');
  say('ann1', 'hello');
  await expect.poll(() => words(band.element())).toBe('(ann) hello(Someone) bye');
  // An end at 3 lies after the start at 2, which turns captioning off.
  setCaptioningState(CALL, { ...RUNNING, end_at: 3 });
  await expect.element(band).not.toBeInTheDocument();
});

test('the cards say who is muted, speaks, shares the screen and has a hand up', async () => {
  await openCall('ann');
  const card = (name: string) => page.getByTestId('call.participant_card').filter({ hasText: name });
  // The card's text ends with its states, so the `$` also proves that no other state follows.
  await expect.element(card('ann')).toHaveTextContent(/Muted$/);
  setUserMuted(CALL, { sessionId: 'ann1', muted: false });
  await expect.element(card('ann')).toHaveTextContent(/Microphone on$/);
  setRaisedHand(CALL, { sessionId: 'ann1', raisedHand: 20 });
  setCallScreenOn(CALL, 'ann1');
  setUserVoiceOn(CALL, 'ann1', true);
  // The states have a fixed order: the hand was raised first and still comes last.
  await expect.element(card('ann')).toHaveTextContent(/Speaking, Sharing the screen, Hand raised$/);
});

test('a double tap on a switch of the call doesn’t undo what it did', async () => {
  await openCall('ann');
  // If the second click counted, it would switch the reactions off again and take "Raise hand"
  // away.
  await button('React').dblClick();
  await expect.element(button('Raise hand')).toBeVisible();
});

test('on its side a tap brings the controls, also while a shared screen has no picture yet', async () => {
  await openCall('ann');
  // With the thread's first post stored, the thread opens without waiting for the fetch.
  await save(getServer().database, newPost(getServer().database, 'p1'));
  setCallScreenOn(CALL, 'ann1');
  // Turning the screen after the call was opened hides the controls, unlike in the next test,
  // where it is wide from the start.
  await page.viewport(844, 390);
  await expect.element(button('Leave')).not.toBeInTheDocument();
  await button('Show or hide the controls').click();
  await button('Thread').click();
  await expect.element(page.getByText('thread of p1')).toBeVisible();
});

test('opened on its side, as on a tablet, it has its controls until a tap', async () => {
  // The size is set before the call opens, so the controls start visible and the first tap hides
  // them.
  await page.viewport(1024, 768);
  await openCall('ann');
  await button('Show or hide the controls').click({ position: { x: 100, y: 200 } });
  await expect.element(button('Leave')).not.toBeInTheDocument();
});

test('the call’s thread is asked for, and one that is neither stored nor given isn’t opened', async () => {
  await openCall('me');
  // "p1" isn't stored in this test, so the command has to wait for the fetch and stops at its
  // error.
  vi.spyOn(getServer().client, 'getPostThread').mockRejectedValue(new Error('No line'));
  await button('More').click();
  await button('Call Thread').click();
  await expect.element(page.getByText('No line', { exact: true })).toBeVisible();
  // The menu is closed and no thread was opened, which leaves the user at the call.
  expect(screens()).toEqual([Screens.CALL, Screens.HOME]);
});

test('a headset takes the place of the earpiece', async () => {
  await openCall('ann');
  // The device reports all three, yet the menu must leave out the earpiece while a headset is
  // there. The selected device gives the button its name.
  setAudioDeviceInfo({
    availableAudioDeviceList: ['WIRED_HEADSET', 'EARPIECE', 'SPEAKER_PHONE'],
    selectedAudioDevice: 'WIRED_HEADSET',
  });
  await button('Headset').click();
  await expect.poll(buttonsOf('Select audio device')).toEqual(['Speaker', 'Headset']);
});

test('the screen stays when the call can’t be ended for everyone', async () => {
  await openCall('me');
  vi.spyOn(getServer().client, 'endCall').mockRejectedValue(new Error('No line'));
  await button('Leave').click();
  await button('End call for everyone').click();
  await expect.element(page.getByText('No line', { exact: true })).toBeVisible();
  // The call's screen may only close once the server has ended the call, and here the request
  // fails.
  expect(screens()).toContain(Screens.CALL);
});

test('the host is told when a recording can’t be started', async () => {
  await openCall('me');
  // The alert proves that a failed request comes back through the command, although the menu has
  // closed by then.
  vi.spyOn(getServer().client, 'startCallRecording').mockRejectedValue(new Error('No line'));
  await button('More').click();
  await button('Record').click();
  await expect.element(page.getByText('No line', { exact: true })).toBeVisible();
});

test('the host is told when a participant can’t be muted', async () => {
  await openCall('me');
  // "Mute participant" is offered only for a session that isn't muted, so Ann's has to be unmuted
  // first.
  setUserMuted(CALL, { sessionId: 'ann1', muted: false });
  vi.spyOn(getServer().client, 'hostMute').mockRejectedValue(new Error('No line'));
  await button('People').click();
  await page.getByTestId('call_participants.row').filter({ hasText: 'ann' }).click();
  await button('Mute participant').click();
  await expect.element(page.getByText('No line')).toBeVisible();
});

test('a participant’s profile is read from the call’s server, not from the one on screen', async () => {
  // This second server has its own database, in which "ann" is called "annika". That name on
  // screen shows which database was read.
  const PIER = 'https://pier.example';
  const pier = await openTestOperator();
  DatabaseManagerSingleton.serverDatabases[PIER] = pier;
  // Runs even if the test fails. The entry is removed before the database is closed, so that
  // nobody can look up a closed one.
  onTestFinished(async () => {
    delete DatabaseManagerSingleton.serverDatabases[PIER];
    await pier.database.close();
  });
  await pier.operator.handleUsers({ users: [apiUser('ann', { username: 'annika' })], prepareRecordsOnly: false });
  // The call is on the second server while the screens stay on the first.
  await openCall('ann', PIER);
  await button('People').click();
  await page.getByTestId('call_participants.row').filter({ hasText: 'annika' }).click();
  await expect.element(page.getByTestId('user_profile.screen')).toHaveTextContent('@annika');
});

test('the host finds raised hands first, mutes one of them, and is back at the call', async () => {
  await openCall('me');
  const hostMute = vi.spyOn(getServer().client, 'hostMute').mockResolvedValue({ status: 'OK' });
  setUserMuted(CALL, { sessionId: 'me2', muted: false });
  setRaisedHand(CALL, { sessionId: 'ann1', raisedHand: 20 });
  setRaisedHand(CALL, { sessionId: 'bob1', raisedHand: 10 });
  // The earliest hand is named: "bob1" at 10 comes before "ann1" at 20. As Bob isn't in the
  // database he is "Someone", and Ann is the one more.
  await expect.element(page.getByText('Someone +1 more raised a hand')).toBeVisible();

  await button('People').click();
  // The user's own second device is no reason to offer "Mute others".
  await expect.poll(buttonsOf('Participants')).toEqual(['Someone', 'ann', 'mehost', 'me(you)host']);
  setUserMuted(CALL, { sessionId: 'ann1', muted: false });
  await expect.element(button('Mute others')).toBeVisible();

  // Row 1 is Ann's, the second after "Someone", whose hand went up earlier.
  await page.getByTestId('call_participants.row').nth(1).click();
  await expect
    .poll(buttonsOf('Host controls'))
    .toEqual([
      'View the picture of ann',
      'Mute participant',
      'Lower hand',
      'Make host',
      'View profile',
      'Remove from call',
    ]);
  await button('Mute participant').click();
  // Both sheets are gone, the host controls and the participants below them.
  await expect.poll(screens).toEqual([Screens.CALL, Screens.HOME]);
  // Exactly one request, with the channel and Ann's session. "me2" is unmuted as well and must not
  // be in it.
  expect(hostMute.mock.calls).toEqual([['c1', 'ann1']]);
});

test('whoever has muted the others by keys goes on at the first participant', async () => {
  await openCall('me');
  setUserMuted(CALL, { sessionId: 'ann1', muted: false });
  await button('People').click();
  await expect.element(button('Mute others')).toBeVisible();
  // The focus below is set by script, so a real key press beforehand shows that the keyboard is in
  // use.
  await userEvent.keyboard('{Tab}');
  button('Mute others').element().focus();
  // Ann was the only other participant unmuted, so "Mute others" disappears while it has the
  // focus. Without a new target the browser would drop the focus to the page's body.
  setUserMuted(CALL, { sessionId: 'ann1', muted: true });
  await expect.element(page.getByTestId('call_participants.row').first()).toHaveFocus();
});

test.each([
  ['People', 'Participants'],
  ['More', 'Options'],
])('the sheet of %s goes with the call', async (opener, title) => {
  await openCall('me');
  await button(opener).click();
  await expect.element(page.getByRole('heading', { name: title })).toBeVisible();
  // The call ends on this device, so the sheet and the call's screen both have to go.
  myselfLeftCall();
  await expect.poll(screens).toEqual([Screens.HOME]);
});

test('the host controls of somebody who leaves the call close', async () => {
  await openCall('me');
  await button('People').click();
  await page.getByTestId('call_participants.row').filter({ hasText: 'ann' }).click();
  await expect.element(button('Make host')).toBeVisible();
  // Bob's leaving must not close the controls opened for Ann; only her own leaving does.
  userLeftCall(CALL, 'bob1');
  expect(screens()).toContain(Screens.CALL_HOST_CONTROLS);
  userLeftCall(CALL, 'ann1');
  await expect.poll(screens).toEqual([Screens.CALL, Screens.HOME]);
});
