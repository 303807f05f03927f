/*
 * Tests in a real browser what people see and press while a call is offered, joined or running:
 * the banner, the bar of the current call, incoming calls, a call's post and its duration. Each
 * test opens a server with three users and two channels, puts calls into the shared stores through
 * the same actions that the app uses, and renders a component inside that server's frame. The
 * stores, the alert queue and the navigation outlive a test, so they are reset after each one.
 * Since the screen follows the stores with a delay, most expectations poll.
 */
import { EmmModule } from '@platform/device/emm_module';
import { Navigation } from '@platform/navigation/navigation';
import { alertQueue } from '@platform/react_native/alert';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import {
  setCallForChannel,
  setCalls,
  setConfig,
  setHost,
  userJoinedCall,
  userLeftCall,
} from '@/calls/actions/call_state';
import { newCurrentCall, setJoining, setMicPermissionsGranted, setUserVoiceOn } from '@/calls/actions/current_call';
import { markCallDismissed, processIncomingCalls } from '@/calls/actions/incoming_calls';
import { unmuteMyself } from '@/calls/actions/join';
import { joinOfferedCall } from '@/calls/actions/join_flow';
import { noteAnsweredCall } from '@/calls/state/answered_call';
import { needsRecordingAlert } from '@/calls/state/notices';
import { getCallsState, resetCallsStores, setCurrentCall } from '@/calls/state/stores';
import { callIn } from '@/calls/testing/test_calls';
import { type Call, callKey } from '@/calls/utils/records';
import { FormattedRelativeTime } from '@/components/formatted/FormattedRelativeTime';
import { testPostRow } from '@/components/testing/test_post_row';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { DatabaseManagerSingleton as databases } from '@/database/manager/database_manager';
import { engine, newChannel, newPost, save } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { callsHeight } from '@/hooks/banner_place';
import { PRESS_PAUSE_MS } from '@/hooks/double_tap';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import * as navigation from '@/navigation/navigation';
import { noteServerTime } from '@/state/server_clock';
import { CallsCustomMessage } from './CallsCustomMessage';
import './CallBars'; // loads it now, or the first test would have to wait for it
import { CallDuration } from './CallDuration';
import { FloatingCallContainer } from './FloatingCallContainer';
import { useCallsAdjustment } from './use_calls';

// With `spy`, the real functions still run and their calls are recorded, so a test replaces just
// the ones it has to.
vi.mock('@/navigation/navigation', { spy: true });
vi.mock('@/calls/actions/join', { spy: true });
vi.mock('@/calls/actions/join_flow', { spy: true });

let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  server = await openTestServer();
  const { database, operator } = server;
  const users = ['me', 'ann', 'bob'].map((id) => apiUser(id, { status: 'dnd' }));
  await operator.handleUsers({ users, prepareRecordsOnly: false });
  await save(
    database,
    newChannel(database, 'dev', { type: 'O', displayName: 'Dev' }),
    newChannel(database, 'group', { type: 'G', displayName: 'ann, bob' }),
  );
  // Starts from a server whose calls are loaded but empty, so that a test adds the one it is
  // about.
  await setCalls(SERVER, 'me', { calls: {}, enabled: {} });
});
afterEach(async () => {
  // One test doubles the root font size, which would change the heights measured in later ones.
  document.documentElement.style.fontSize = '';
  Navigation.reset();
  resetCallsStores();
  alertQueue.reset();
  vi.restoreAllMocks();
  // Clears the recorded calls of the mocked modules too, since some tests count how often
  // `joinOfferedCall` or `unmuteMyself` was called.
  vi.clearAllMocks();
  await server.close();
});

const at = (channelId: string, serverUrl = SERVER) => ({ serverUrl, channelId });
const show = (content: ReactNode) => render(server.frame(content));
/**
 * `exact` matters for names given as strings: "Join" then doesn't match "Join call". A regular
 * expression may still match a part of the name.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const shows = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible();

/**
 * Puts the user into a call with ann and bob. The current call is created first, and then the
 * channel's call arrives with the user's own session `me1` in it. `values` sets further fields,
 * such as the host or the state of a recording.
 */
function join(values: Partial<Call> = {}, place = at('dev')) {
  const { channelId } = place;
  newCurrentCall(place, 'me');
  setCallForChannel(place, { call: callIn(channelId, { sessionIds: ['ann1', 'bob1', 'me1'], values }) });
}

test('the banner of a full call doesn’t join, and closes on a server without ringing too', async () => {
  // The two sessions below reach this limit, so a press on the banner raises an alert instead of
  // joining.
  setConfig(SERVER, { MaxCallParticipants: 2 });
  setCallForChannel(at('dev'), { call: callIn('dev', { sessionIds: ['ann1', 'ann2'] }) });
  await show(<FloatingCallContainer channelId="dev" />);
  await button(/Participant limit reached/).click();
  expect(alertQueue.first()?.title).toBe('This call is at capacity');
  await button('Dismiss').click();
  await expect.element(button(/Join call/)).not.toBeInTheDocument();
});

test('the banner says that one joins, until the bar of the call takes its place', async () => {
  setCallForChannel(at('group'), { call: callIn('group', { sessionIds: ['ann1'] }) });
  markCallDismissed(at('group')); // as joining does, which ends the ringing
  newCurrentCall(at('group'), 'me');
  await show(<FloatingCallContainer channelId="group" />);
  // The call is marked as being joined but not yet as running, which is the state between the
  // press and the connection.
  setJoining(at('group'));
  await shows('Joining...');
  join({}, at('group'));
  await shows('No one is talking');
  await expect.element(page.getByText('Joining...')).not.toBeInTheDocument();
});

test('Enter pressed twice joins, and doesn’t give up at once', async () => {
  // Stops at the state of joining, without a connection, so that the text "Joining..." stays for
  // as long as the test needs it.
  vi.mocked(joinOfferedCall).mockImplementation(async (_, place) => setJoining(place));
  setCallForChannel(at('dev'), { call: callIn('dev', { sessionIds: ['ann1'] }) });
  await show(
    <View role="main">
      <FloatingCallContainer channelId="dev" />
    </View>,
  );
  await expect.element(button(/Join call/)).toBeVisible();
  await userEvent.keyboard('{Tab}{Enter}');
  await shows('Joining...');
  await userEvent.keyboard('{Enter}');
  // Two recorded calls show that the second Enter went to joining again, and not to a button that
  // gives up.
  await expect.poll(() => vi.mocked(joinOfferedCall).mock.calls.length).toBe(2);
  await shows('Joining...');

  await userEvent.keyboard('{Tab}{Enter}{Enter}'); // gives up, and doesn't decline the call as well
  await expect.element(button(/Join call/)).toBeVisible();
  // Had the last Enter fallen on the button that declines, the user would be listed here.
  expect(getCallsState(SERVER).calls.dev?.dismissed).toEqual({});
});

test('what stands below the bars has room for them, also with large texts', async () => {
  const { result } = await renderHook(() => useCallsAdjustment(SERVER, 'group'), {
    wrapper: ({ children }) => server.frame([<FloatingCallContainer channelId="group" key="bars" />, children]),
  });
  // The steps build on each other. The banner alone takes 48, the bar of the call in the other
  // channel adds 68 to make 116, and dismissing the banner leaves 68. With texts twice as large
  // the bar takes 90, and without a call no room is kept.
  const steps: [() => void, number][] = [
    [() => setCallForChannel(at('group'), { call: callIn('group') }), 48],
    [() => join(), 48 + 68],
    [() => markCallDismissed(at('group')), 68],
    [() => document.documentElement.style.setProperty('font-size', '200%'), 90],
    [() => setCurrentCall(null), 0],
  ];
  // Keeps the message about microphone access away, as its height would add to the numbers above.
  setMicPermissionsGranted(true);
  expect(result.current).toBe(0);
  for (const [step, room] of steps) {
    step();
    await expect.poll(() => result.current).toBe(room);
  }
});

test('below a top bar, where a message’s banner would hide them, the bars take the place of banners', async () => {
  setMicPermissionsGranted(true);
  join();
  await Navigation.setRoot({ name: 'Form', options: { topBar: { visible: true } } });
  await show(<FloatingCallContainer />);
  // The bar of 60 and a gap of 8 on both sides make 76. The height is published only while the
  // root screen has a top bar, so it falls back to 0 on the next one.
  await expect.poll(callsHeight.get).toBe(60 + 2 * 8);
  await Navigation.setRoot({ name: 'Home' });
  await expect.poll(callsHeight.get).toBe(0);
});

test('whoever has left a call is invited again, also on a server with ringing', async () => {
  vi.spyOn(server.client, 'dismissCall').mockResolvedValue({ status: 'OK' });
  setConfig(SERVER, { EnableRinging: true });
  setCallForChannel(at('dev'), { call: callIn('dev', { sessionIds: ['ann1'] }) });
  // The user's own session has to come and go, since having left is what brings the invitation
  // back despite the ringing.
  userJoinedCall(at('dev'), { userId: 'me', sessionId: 'me1' });
  userLeftCall(at('dev'), 'me1');
  const screen = await show(<FloatingCallContainer channelId="dev" key="dev" />);
  await expect.element(button(/Join call/)).toBeVisible();

  setCallForChannel(at('group'), { call: callIn('group') });
  markCallDismissed(at('group')); // as answering does, which ends the ringing
  // `markCallDismissed` alone would hide the banner. Noting the call as answered tells this apart
  // from declining, so the invitation stays until the user presses Dismiss.
  noteAnsweredCall(callKey(SERVER, 'group call'));
  // The different `key` makes React mount a new container, so nothing kept by the first one
  // carries over.
  await screen.rerender(server.frame(<FloatingCallContainer channelId="group" key="group" />));
  await expect.element(button(/Join call/)).toBeVisible();
  await button('Dismiss').click();
  await expect.element(button(/Join call/)).not.toBeInTheDocument();
});

/** Gives the browser a microphone. Whoever takes it out of `devices` unplugs it. */
function haveMicrophone(state: PermissionState) {
  // A real `EventTarget`, so that a test can change `state` later and fire "change" on the same
  // object that the app was given.
  const permission = Object.assign(new EventTarget(), { name: 'microphone', onchange: null, state });
  const details = { deviceId: '', groupId: '', label: '' };
  const devices = [{ ...details, kind: 'audioinput' as const, toJSON: () => details }];
  vi.spyOn(navigator.permissions, 'query').mockResolvedValue(permission);
  // Resolves to the array itself and not to a copy, so what a test removes or adds shows up the
  // next time the app asks for the devices.
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue(devices);
  return { permission, devices };
}

test('the bar shows over any channel, names who began to talk first, and can’t unmute without a microphone', async () => {
  const { permission } = haveMicrophone('denied');
  join();
  await show(<FloatingCallContainer channelId="group" />);
  await shows('No one is talking');
  await shows(/^~Dev$/);
  await shows(/access to your microphone/);
  await expect.element(button('Unmute')).toBeDisabled();

  // `Object.assign` returns the permission it has changed, so the event is fired on the object
  // that the app listens to, and after the new state is in place.
  Object.assign(permission, { state: 'granted' }).dispatchEvent(new Event('change'));
  // Bob starts before ann, and the bar is expected to name bob although both of them talk.
  setUserVoiceOn(at('dev'), 'bob1', true);
  setUserVoiceOn(at('dev'), 'ann1', true);
  await shows('bob is talking...');
  await expect.element(button('Unmute')).toBeEnabled();
  await expect.element(page.getByText(/access to your microphone/)).not.toBeInTheDocument();

  join({}, at('group'));
  await shows(/^ann, bob$/);
});

test('a bar dismissed by a key leaves the focus to what follows, which a second press doesn’t reach', async () => {
  haveMicrophone('denied');
  join();
  await show(
    <View role="main">
      <FloatingCallContainer channelId="group" />
      <textarea />
    </View>,
  );
  await expect.element(button('Dismiss')).toBeVisible();
  await userEvent.keyboard('{Tab}');
  button('Dismiss').element().focus();
  await userEvent.keyboard('{Enter}');
  const field = page.getByRole('textbox');
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{Enter}a b');
  // The value has no line break before "a b", which proves that the second Enter was swallowed
  // although the field already had the focus.
  await expect.element(field).toHaveValue('a b');
});

test('a device without a microphone is told so, until one is plugged in', async () => {
  const { devices } = haveMicrophone('granted');
  // Empties the list before anything is rendered and keeps the microphone for plugging it in
  // later. The permission stays granted, so the missing device alone disables the button.
  const [microphone] = devices.splice(0);
  join();
  await show(<FloatingCallContainer channelId="group" />);
  await shows('No microphone was found. You can still listen.');
  await expect.element(button('Unmute')).toBeDisabled();

  if (microphone) devices.push(microphone);
  // The browser announces a new device with this event, so the list has to be changed before it is
  // fired.
  navigator.mediaDevices.dispatchEvent(new Event('devicechange'));
  await expect.element(button('Unmute')).toBeEnabled();
});

test('where there are several servers, the bar names that of the call', async () => {
  // These tests otherwise work on a single opened server. Here the manager needs servers of its
  // own, which are removed again at the end so that later tests don't find them.
  databases.setUp(() => engine);
  await databases.init([]);
  onTestFinished(async () => {
    await databases.factoryReset();
    await databases.reset();
  });
  async function addServer(displayName: string) {
    const serverUrl = `https://${displayName}.example`;
    const config = { dbName: serverUrl, displayName, identifier: displayName, serverUrl };
    await databases.createServerDatabase({ config });
    await databases.setActiveServerDatabase(serverUrl);
    return serverUrl;
  }
  join({}, at('dev', await addServer('quay')));
  await show(<FloatingCallContainer channelId="dev" />);
  const bar = page.getByTestId('current_call_bar');
  // Waits until the bar has its text, as the check for a missing name would also pass on a bar
  // that is still empty.
  await expect.element(bar).toHaveTextContent(/No one is talking/);
  await expect.element(bar).not.toHaveTextContent(/quay/);
  // The second server also becomes the active one, yet the bar has to name "quay", where the call
  // takes place.
  await addServer('beach');
  await expect.element(bar).toHaveTextContent(/quay/);
});

test('a recording is told of once, by however many bars, and again to a new host', async () => {
  needsRecordingAlert();
  // The recording has a start and no end, so it counts as running.
  join({ recState: { init_at: 1, start_at: 2, end_at: 0 } });
  // Two containers give two bars for the same call, and either of them could raise the alert.
  await show(['dev', 'group'].map((id) => <FloatingCallContainer channelId={id} key={id} />));
  await expect.poll(() => page.getByTestId('current_call_bar').all().length).toBe(2);
  await expect.poll(() => alertQueue.first()?.title).toBe('Recording is in progress');
  // Empties the queue, so the next alert found can only be one raised afterwards.
  alertQueue.reset();
  setHost(at('dev'), 'me');
  await expect.poll(() => alertQueue.first()?.title).toBe('You are recording');
});

test('an incoming call counts the others, is a banner in its own channel, and is declined on the server', async () => {
  const refused = new Error('No right');
  // The channel has three members, and the text expected below counts two of them as others.
  vi.spyOn(server.client, 'getProfilesInChannel').mockResolvedValue(['me', 'ann', 'bob'].map((id) => apiUser(id)));
  // The first attempt to decline fails and later ones succeed. After the failure the user sees the
  // error and the invitation stays, since the server still counts the call as not declined.
  const dismissCall = vi.spyOn(server.client, 'dismissCall').mockRejectedValueOnce(refused);
  vi.spyOn(server.client, 'getCallForChannel').mockRejectedValue(refused);
  const call = callIn('group', { sessionIds: ['ann1'] });
  setConfig(SERVER, { EnableRinging: true });
  setCallForChannel(at('group'), { call });
  await processIncomingCalls(SERVER, [call]);

  const screen = await show(<FloatingCallContainer channelId="dev" />);
  await shows('ann is inviting you to a call with 2 others');
  // In the call's own channel the banner takes the place of the notification, so the same call
  // isn't offered twice.
  await screen.rerender(server.frame(<FloatingCallContainer channelId="group" />));
  await shows('Join call');
  await expect.element(page.getByText(/inviting/)).not.toBeInTheDocument();

  await screen.rerender(server.frame(<FloatingCallContainer channelId="dev" />));
  await shows(/inviting/);
  await button('Dismiss').click();
  await expect.poll(() => alertQueue.first()?.message).toBe('No right');
  await shows(/inviting/);

  dismissCall.mockResolvedValue({ status: 'OK' });
  await button('Dismiss').click();
  await expect.element(page.getByText(/inviting/)).not.toBeInTheDocument();
  expect(dismissCall).toHaveBeenCalledWith('group');
});

test('who calls from a locked server isn’t named', async () => {
  vi.spyOn(SecurityManagerSingleton, 'isLocked').mockReturnValue(true);
  const call = callIn('group', { sessionIds: ['ann1'] });
  setConfig(SERVER, { EnableRinging: true });
  setCallForChannel(at('group'), { call });
  await processIncomingCalls(SERVER, [call]);
  await show(<FloatingCallContainer channelId="dev" />);
  // The end of the pattern matters: neither a name nor the number of others may follow from a
  // locked server.
  await shows(/is inviting you to a call$/);
  await expect.element(page.getByText(/ann/)).not.toBeInTheDocument();
});

test('the call of a locked server opens only with the device’s lock', async () => {
  const open = vi.spyOn(navigation, 'openOverForm').mockResolvedValue(undefined);
  const unlock = vi.spyOn(SecurityManagerSingleton, 'authenticateWithBiometricsIfNeeded').mockResolvedValueOnce(false);
  join();
  await show(<FloatingCallContainer channelId="dev" />);
  await page.getByText('No one is talking').click();
  // Waiting for the request to unlock gives the check below its meaning, since before that nothing
  // could have opened anyway.
  await expect.poll(() => unlock.mock.calls).toEqual([[SERVER]]);
  expect(open).not.toHaveBeenCalled();
});

test('after a long absence, the bar names nobody of a locked server, and unmutes only for the owner', async () => {
  // The clock runs on and leaps ahead by `away`. It is built from `performance`, because calling
  // `Date.now` in here would call this mock again without end. `away` is declared on the next
  // line, so nothing may ask for the time in between.
  vi.spyOn(Date, 'now').mockImplementation(() => performance.timeOrigin + performance.now() + away);
  let away = 0;
  const isOwner = vi.spyOn(EmmModule, 'authenticate').mockResolvedValue(false);
  vi.spyOn(EmmModule, 'isDeviceSecured').mockResolvedValue(true);
  SecurityManagerSingleton.addServer(SERVER, { config: { MobileEnableBiometrics: 'true' }, authenticated: true });
  onTestFinished(() => SecurityManagerSingleton.reset());
  setMicPermissionsGranted(true);
  join({ hostId: 'me' });
  setUserVoiceOn(at('dev'), 'ann1', true);
  await show(<FloatingCallContainer channelId="group" />);
  await shows(/ann is talking/);
  await shows('~Dev');

  await SecurityManagerSingleton.onAppStateChange('background');
  // Six minutes pass while the app is in the background, and the lock is due when it returns.
  away = 360_000;
  await SecurityManagerSingleton.onAppStateChange('active');
  await shows('Call');
  expect(page.getByText(/ann|Dev/).elements()).toEqual([]);
  await button('Leave call').click();
  // The user is the host and would normally be offered this. While the server is locked, whoever
  // holds the device may leave the call but not end it for the others.
  await expect.poll(() => alertQueue.first()?.buttons.map(({ text }) => text)).not.toContain('End call for everyone');
  alertQueue.reset();
  await button('Unmute').click();
  await expect.poll(() => alertQueue.first()?.title).toMatch(/^Blocked/);
  expect(unmuteMyself).not.toHaveBeenCalled();
  alertQueue.reset();
  isOwner.mockResolvedValue(true);
  await new Promise((resolve) => setTimeout(resolve, PRESS_PAUSE_MS)); // or it would count as a double tap
  // Now the owner is recognised, so the same button unmutes, and the channel's name comes back
  // with the unlocked server.
  await button('Unmute').click();
  await expect.poll(() => vi.mocked(unmuteMyself).mock.calls.length).toBe(1);
  await shows('~Dev');
});

const callPost = (props: Record<string, unknown>) => (
  <CallsCustomMessage row={testPostRow(newPost(server.database, 'post', { channelId: 'dev', props }))} />
);

test('a call’s post offers to leave once one is in the call', async () => {
  await show(callPost({ start_at: Date.now(), title: 'Tide tables' }));
  await shows('Tide tables');
  // A call in a channel with the same id on another server must not count as this one, so the post
  // still offers to join.
  newCurrentCall(at('dev', 'https://another.example'), 'me');
  await expect.element(button('Join')).toBeVisible();
  join({ hostId: 'me' });
  await button('Leave').click();
  await expect.poll(() => alertQueue.first()?.buttons.map(({ text }) => text)).toContain('End call for everyone');
});

// From 1000 to 721,000 are 720,000 ms, or 12 minutes. The other rows hold a title that is no text
// and times of 1e99, far outside what a date can hold, and the post falls back to its plain text.
test.each([
  [{ start_at: 1000, end_at: 721_000 }, /^Ended at .+ • Lasted 12 minutes$/],
  [{ start_at: 1000, end_at: 1e99, title: {} }, 'Call started'],
  [{ start_at: -1e99 }, 'Call started'],
])('a call’s post with %j reads %s', async (props, text) => {
  await show(callPost(props));
  await shows(text);
});

test('a call lasts as long as its server says, whatever the device’s clock', async () => {
  vi.spyOn(Date, 'now').mockReturnValue(10_000_000);
  // The server's clock is 600 s ahead of the device's. By it the call began 60 s ago, which gives
  // 01:00, while by the device's clock it would begin 540 s from now. A start of 0 reads 00:00,
  // and the relative time follows the server as well.
  noteServerTime(SERVER, 10_600_000);
  const { container } = await show(
    <>
      <CallDuration serverUrl={SERVER} value={10_540_000} />
      <CallDuration serverUrl={SERVER} value={0} />
      <FormattedRelativeTime value={10_540_000} />
    </>,
  );
  expect(container.textContent).toBe('01:0000:001 minute ago');
});

// A start in the future counts as 0. 3725 s are 1 hour, 2 minutes and 5 seconds, and shortening
// drops the seconds only once there are hours, so 307 s stay 05:07.
test.each([
  [-5, false, '00:00'],
  [307, true, '05:07'],
  [3725, false, '1:02:05'],
  [3725, true, '1:02'],
])('a call of %i s, shortened %s, reads %s', async (seconds, truncateWhenLong, text) => {
  vi.spyOn(Date, 'now').mockReturnValue(10_000_000);
  const { container } = await show(
    <CallDuration serverUrl="" truncateWhenLong={truncateWhenLong} value={10_000_000 - seconds * 1000} />,
  );
  expect(container.textContent).toBe(text);
});
