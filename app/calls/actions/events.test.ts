import { startRingtone, stopRingtone } from '@platform/calls/ringtone';
import { Navigation } from '@platform/navigation/navigation';
import { alertQueue } from '@platform/react_native/alert';
import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { about, inOrder } from '@/actions/order';
import { openTestStore, serverUrl } from '@/actions/testing/test_store';
import { getChannelsWithCalls } from '@/calls/state/channels_with_calls';
import { spendNotice } from '@/calls/state/notices';
import { getCallsState, getCurrentCall, getIncomingCalls, resetCallsStores } from '@/calls/state/stores';
import { callIn } from '@/calls/testing/test_calls';
import { hostRemovedErr } from '@/calls/utils/errors';
import { callKey } from '@/calls/utils/records';
import { Calls } from '@/constants';
import { WebsocketEvents } from '@/constants/websocket_events';
import { getCurrentUser } from '@/database/queries/user';
import { newChannel, save } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { popTopScreen } from '@/navigation/navigation';
import type { UserNotifyProps } from '@/types/user';
import { setCallForChannel, setCalls, setConfig } from './call_state';
import { myselfLeftCall, newCurrentCall, processMeanOpinionScore, setCallQualityAlertDismissed } from './current_call';
import { handleCallEvent } from './events';
import { callsOnAppStateChange, forgetServerCalls } from './incoming_calls';
import { leaveCall, muteForHost } from './join';

vi.mock('@platform/calls/ringtone');
vi.mock('./join');
vi.mock('@/actions/remote/user');
vi.mock('@/navigation/navigation');
vi.mock('@/utils/log');

let store: Awaited<ReturnType<typeof openTestStore>>;

beforeEach(async () => {
  store = await openTestStore();
  const { database } = store;
  const types = { dev: 'O', direct: 'D', group: 'G' } as const;
  await save(database, ...Object.entries(types).map(([id, type]) => newChannel(database, id, { type })));
  setConfig(serverUrl, { EnableRinging: true, version: { version: '1.7.0' } });
  await setCalls(serverUrl, 'me', { calls: {}, enabled: {} });
});

afterEach(() => {
  vi.useRealTimers();
  vi.clearAllMocks();
  resetCallsStores();
  alertQueue.reset();
});

const at = (channelId: string) => ({ serverUrl, channelId });
const hearFrom =
  (server: string) =>
  (name: string, data: Record<string, unknown> = {}, channel_id = 'dev') =>
    handleCallEvent(server, { event: `custom_${Calls.PluginId}_${name}`, data, broadcast: { channel_id }, seq: 0 });
const hear = hearFrom(serverUrl);
const hearElsewhere = hearFrom('https://another.example');
const start = (channelID: string, owner_id = 'ann', start_at = 1) =>
  hear('call_start', { id: `${channelID} call`, channelID, owner_id, start_at });
const join = (user_id: string, channelId = 'dev') =>
  hear('user_joined', { user_id, session_id: `${user_id}1` }, channelId);
const useFakeTime = () => vi.useFakeTimers({ toFake: ['setTimeout', 'Date'] });

async function joinAnn() {
  await start('dev');
  join('ann');
  newCurrentCall(at('dev'), 'me');
  join('me');
}

describe('the calls of a server', () => {
  test('follow the events, and so does the current call, until the last session has left', async () => {
    await joinAnn();
    hear('user_joined', { user_id: 'me', session_id: 'my tablet' });
    hear('user_unmuted', { session_id: 'ann1' });
    hear('user_raise_hand', { session_id: 'ann1', raised_hand: 7 });
    hear('user_screen_on', { session_id: 'ann1' });
    hear('user_screen_off', { session_id: 'me1' });
    hear('user_voice_on', { session_id: 'ann1' });
    hear('user_voice_on', { session_id: 'me1' }, 'group');
    const told = { screenOn: 'ann1', sessions: { ann1: { muted: false, raisedHand: 7 }, me1: { muted: true } } };
    expect(getCallsState(serverUrl).calls.dev).toMatchObject(told);
    expect(getCurrentCall()).toMatchObject({ ...told, connected: true, mySessionId: 'me1' });
    expect([getChannelsWithCalls(serverUrl), getCurrentCall()?.voiceOn]).toEqual([{ dev: true }, { ann1: true }]);

    hear('user_muted', { session_id: 'ann1' });
    expect(getCurrentCall()?.voiceOn).toEqual({});
    hear('user_voice_on', { session_id: 'ann1' });
    hear('user_left', { session_id: 'ann1' });
    expect([getCurrentCall()?.screenOn, getCurrentCall()?.voiceOn]).toEqual(['', {}]);
    for (const session_id of ['me1', 'my tablet']) hear('user_left', { session_id });
    expect([getCallsState(serverUrl).calls, getChannelsWithCalls(serverUrl)]).toEqual([{}, {}]);
  });

  test.each([
    ['0.20.9', { ann: { userId: 'ann', sessionId: 'ann', muted: false, raisedHand: 0 } }],
    ['0.21.0', {}],
    ['', {}],
  ])('of plug-in %s take users for sessions only where it knows no others', async (version, sessions) => {
    setConfig(serverUrl, { version: { version } });
    await start('dev');
    hear('user_connected', { userID: 'ann' });
    hear('user_unmuted', { userID: 'ann' });
    expect(getCallsState(serverUrl).calls.dev?.sessions).toEqual(sessions);
  });

  test.each([
    ['call_state', { channel_id: 'dev', call: '{' }],
    ['call_state', { channel_id: 'dev', call: '{"id":"other"}' }],
    ['call_job_state', { jobState: { type: 'transcribing' } }],
    ['call_recording_state', { recState: 'on' }],
    ['user_reacted', { session_id: 'ann1', emoji: null }],
    ['user_joined', { user_id: 5, session_id: {} }],
    ['user_muted', { session_id: 'constructor' }],
    ['user_screen_on', { session_id: 'nobody' }],
  ])('are not changed by %s with %j', async (name, data) => {
    await joinAnn();
    const before = [getCallsState(serverUrl), getCurrentCall()];
    hear(name, data);
    expect([getCallsState(serverUrl), getCurrentCall()]).toEqual(before);
  });
});

describe('the current call', () => {
  test('keeps the sessions that come right behind its start', async () => {
    newCurrentCall(at('dev'), 'me');
    await Promise.all([start('dev', 'me'), join('me')]);
    expect(getCurrentCall()).toMatchObject({ id: 'dev call', connected: true, sessions: { me1: {} } });
  });

  test.each([
    [
      'its channel',
      (sessions: string[]) => setCallForChannel(at('dev'), { call: callIn('dev', { sessionIds: sessions }) }),
    ],
    [
      'all channels',
      (sessions: string[]) =>
        setCalls(serverUrl, 'me', { calls: { dev: callIn('dev', { sessionIds: sessions }) }, enabled: {} }),
    ],
  ])('is connected by a load of %s with a new session of the user, and keeps that session', async (_, load) => {
    await load(['me1']);
    newCurrentCall(at('dev'), 'me');
    await load(['me1', 'ann1']);
    expect(getCurrentCall()?.connected).toBe(false);
    await load(['me1', 'me2']);
    await load(['me1']);
    expect(getCurrentCall()).toMatchObject({ connected: true, mySessionId: 'me2', sessions: { me2: {} } });
  });

  test('no longer hears who has left, though a load said so before the event', async () => {
    await joinAnn();
    hear('user_voice_on', { session_id: 'ann1' });
    setCallForChannel(at('dev'), { call: callIn('dev', { sessionIds: ['me1'] }) });
    hear('user_left', { session_id: 'ann1' });
    expect(getCurrentCall()?.voiceOn).toEqual({});
  });

  test('ends with its connection and its screen when its session is gone, and a late reason is still told', async () => {
    await joinAnn();
    const ended = vi.fn();
    const { remove } = DeviceEventEmitter.addListener(WebsocketEvents.CALLS_CALL_END, ended);
    hear('user_left', { session_id: 'me1' });
    remove();
    expect(getCurrentCall()).toBeNull();
    expect(ended).toHaveBeenCalledExactlyOnceWith(at('dev'));
    expect(popTopScreen).toHaveBeenCalledExactlyOnceWith('Call');

    await hear('host_removed', { channel_id: 'dev', session_id: 'ann1' });
    expect(alertQueue.first()).toBeUndefined();
    await hear('host_removed', { channel_id: 'dev', session_id: 'me1' });
    expect(alertQueue.first()?.message).toBe('The host removed you from the call.');
  });

  test('is changed by its own server alone, though another one names its channel and sessions', async () => {
    await joinAnn();
    const before = getCurrentCall();
    const session_id = 'ann1';
    hearElsewhere('user_joined', { user_id: 'cleo', session_id: 'cleo1' });
    hearElsewhere('user_unmuted', { session_id });
    hearElsewhere('user_voice_on', { session_id });
    hearElsewhere('user_reacted', { session_id, emoji: { name: 'tada' }, timestamp: 1 });
    hearElsewhere('caption', { channel_id: 'dev', session_id, text: 'Hello' });
    hearElsewhere('call_state', { channel_id: 'dev', call: '{"id":"other","sessions":{}}' });
    for (const gone of ['ann1', 'me1']) hearElsewhere('user_left', { session_id: gone });
    expect(getCurrentCall()).toBe(before);
  });

  test('obeys the host only where this device is meant', async () => {
    await joinAnn();
    hear('host_mute', { channel_id: 'dev', session_id: 'ann1' });
    hear('host_mute', { channel_id: 'group', session_id: 'me1' });
    hear('host_mute', { channel_id: 'dev', session_id: 'me1' });
    hear('host_removed', { channel_id: 'dev', session_id: 'me1' });
    expect(muteForHost).toHaveBeenCalledOnce();
    expect(leaveCall).toHaveBeenCalledExactlyOnceWith(hostRemovedErr);
  });

  test('announces a further recording, and one that becomes the user’s', async () => {
    await joinAnn();
    const record = (start_at: number) => hear('call_job_state', { jobState: { type: 'recording', start_at } });
    const host = (hostID: string) => hear('call_host_changed', { hostID });
    const recState = { type: 'recording', init_at: 11, start_at: 12, end_at: 0 };
    const load = () => setCallForChannel(at('dev'), { call: callIn('dev', { values: { recState } }) });
    const steps = [() => record(5), () => record(5), () => record(9), load, () => host('ann'), () => host('me')];
    const due = steps.map((step) => {
      step();
      return spendNotice('recording');
    });
    expect(due).toEqual([false, false, true, true, false, true]);
  });

  test('shows a reaction and a caption for their time, counted from the newest', async () => {
    await joinAnn();
    useFakeTime();
    const react = (name: string) =>
      hear('user_reacted', { session_id: 'ann1', emoji: { name }, timestamp: Date.now() });
    const say = (text: string) => hear('caption', { channel_id: 'dev', session_id: 'ann1', text });
    function shownAfter(ms: number) {
      vi.advanceTimersByTime(ms);
      const call = getCurrentCall();
      const stream = call?.reactionStream.map(({ name, count }) => `${count} ${name}`).join();
      return [stream, call?.sessions.ann1?.reaction?.emoji.name, call?.captions.ann1?.text];
    }
    react('tada');
    react('smile');
    say('one');
    vi.advanceTimersByTime(3000);
    react('tada');
    say('two');
    expect(shownAfter(2000)).toEqual(['2 tada,1 smile', 'tada', 'two']);
    expect(shownAfter(5000)).toEqual(['2 tada', 'tada', undefined]);
    expect(shownAfter(3000)).toEqual(['', undefined, undefined]);

    for (let index = 0; index <= Calls.REACTION_LIMIT; index++) react(`${index}`);
    expect(getCurrentCall()?.reactionStream.at(-1)?.name).toBe('1');
  });

  test('warns of a poor line, but not within a minute of the warning being closed', async () => {
    await joinAnn();
    useFakeTime();
    function warnsOf(score: number) {
      processMeanOpinionScore(score);
      return getCurrentCall()?.callQualityAlert;
    }
    expect([warnsOf(3.5), warnsOf(3.4)]).toEqual([false, true]);
    setCallQualityAlertDismissed();
    expect(warnsOf(3)).toBe(false);
    vi.advanceTimersByTime(60_000);
    expect([warnsOf(3), warnsOf(3.6)]).toEqual([true, false]);
  });
});

describe('an incoming call', () => {
  const offered = () => getIncomingCalls().incomingCalls.map(({ channelId }) => channelId);
  const setSounds = (notify_props: UserNotifyProps, status = 'online') =>
    store.operator.handleUsers({
      users: [apiUser('me', { notify_props, status, update_at: 99 })],
      prepareRecordsOnly: false,
    });
  /** Resolves after the ringtone of a call before was looked up. */
  async function settle() {
    await getCurrentUser(store.database);
    await new Promise(setImmediate);
  }

  const ends: [string, () => unknown][] = [
    ['ends', () => hear('call_end', {}, 'direct')],
    ['is joined on another device', () => join('me', 'direct')],
    ['is missing from a load', () => setCalls(serverUrl, 'me', { calls: {}, enabled: {} })],
    ['is on a server that was left', () => forgetServerCalls(serverUrl)],
  ];

  test('is somebody else’s in a direct or group message, listed once and the oldest first', async () => {
    await Promise.all([start('dev'), start('unknown'), start('direct', 'me')]);
    expect(offered()).toEqual([]);
    await Promise.all([start('direct', 'ann', 9), start('direct', 'ann', 9), start('group', 'ann', 2)]);
    await setCalls(serverUrl, 'me', { calls: getCallsState(serverUrl).calls, enabled: {} });
    expect(offered()).toEqual(['group', 'direct']);

    await hear('user_dismissed_notification', { userID: 'ann', callID: 'group call' });
    await hear('user_dismissed_notification', { userID: 'me', callID: 'direct call' });
    await setCalls(serverUrl, 'me', { calls: getCallsState(serverUrl).calls, enabled: {} });
    expect(offered()).toEqual(['group']);
  });

  test('waits for its channel to be stored, and for the news that calls ring', async () => {
    const { database } = store;
    void inOrder(serverUrl, [about.channel('new')], () => save(database, newChannel(database, 'new', { type: 'D' })));
    await start('new');
    setConfig(serverUrl, { EnableRinging: false });
    await start('direct', 'ann', 2);
    expect(offered()).toEqual(['new']);
    setConfig(serverUrl, { EnableRinging: true });
    await expect.poll(offered).toEqual(['new', 'direct']);
  });

  test.each(ends)('is not offered when at once it %s', async (_, end) => {
    await Promise.all([start('direct'), end()]);
    expect(offered()).toEqual([]);
  });

  test.each(ends)('falls silent when it %s', async (_, end) => {
    await setSounds({ calls_desktop_sound: 'true' });
    await start('direct');
    await expect.poll(() => startRingtone).toHaveBeenCalledOnce();
    await end();
    expect(offered()).toEqual([]);
    expect(stopRingtone).toHaveBeenCalledOnce();
  });

  test('rings on when another server ends a call with the same id', async () => {
    setConfig('https://another.example', { EnableRinging: true });
    await setSounds({ calls_desktop_sound: 'true' });
    await start('direct');
    await expect.poll(() => startRingtone).toHaveBeenCalledOnce();
    await hearElsewhere('call_start', { id: 'direct call', channelID: 'direct' });
    hearElsewhere('call_end', {}, 'direct');
    expect([offered(), vi.mocked(stopRingtone).mock.calls.length]).toEqual([['direct'], 0]);
  });

  test('does not ring when it ends while its ringtone is looked up', async () => {
    await setSounds({ calls_desktop_sound: 'true' });
    await start('direct');
    await hear('call_end', {}, 'direct');
    await settle();
    expect(startRingtone).not.toHaveBeenCalled();
  });

  test('rings once, for half a minute at most and only in front, one after the other', async () => {
    const ringing = () => getIncomingCalls().currentRingingCallId;
    await setSounds({ calls_desktop_sound: 'true' });
    useFakeTime();
    await Promise.all([start('dev'), start('direct'), start('group', 'ann', 2)]);
    await settle();
    await hear('call_end');
    expect([ringing(), vi.mocked(stopRingtone).mock.calls.length]).toEqual([callKey(serverUrl, 'direct call'), 0]);
    vi.advanceTimersByTime(30_000);
    await settle();
    expect([ringing(), vi.mocked(startRingtone).mock.calls.length]).toEqual([callKey(serverUrl, 'group call'), 2]);

    callsOnAppStateChange('inactive');
    callsOnAppStateChange('active');
    await settle();
    expect([ringing(), vi.mocked(startRingtone).mock.calls.length]).toEqual([undefined, 2]);
  });

  test('waits for the end of the own call before it rings', async () => {
    await setSounds({ calls_desktop_sound: 'true' });
    await start('group');
    await expect.poll(() => startRingtone).toHaveBeenCalledOnce();
    await joinAnn();
    expect(stopRingtone).toHaveBeenCalledOnce();
    await start('direct');
    await settle();
    expect(startRingtone).toHaveBeenCalledOnce();
    myselfLeftCall();
    await expect.poll(() => startRingtone).toHaveBeenCalledTimes(2);
  });

  test('rings only once the app is unlocked', async () => {
    await setSounds({ calls_desktop_sound: 'true' });
    Navigation.setLocked('test', true);
    await start('direct');
    await settle();
    expect(startRingtone).not.toHaveBeenCalled();
    Navigation.setLocked('test', false);
    await settle();
    expect(startRingtone).toHaveBeenCalledOnce();
  });

  test.each([
    [{ calls_desktop_sound: 'true', calls_notification_sound: 'Urgent' }, 'calls_urgent'],
    [{ calls_mobile_sound: 'true', calls_mobile_notification_sound: 'Cheerful' }, 'calls_cheerful'],
    [{ calls_mobile_sound: 'true', calls_mobile_notification_sound: '../other' }, 'calls_calm'],
    [{ calls_mobile_sound: 'false', calls_desktop_sound: 'true' }, undefined],
    [{ calls_desktop_sound: 'true' }, undefined, 'dnd'],
  ])('with the settings %j sounds like %s', async (settings, ringtone, status?: string) => {
    await setSounds(settings, status);
    await start('direct');
    await settle();
    expect(vi.mocked(startRingtone).mock.lastCall?.[0]).toBe(ringtone);
  });
});
