/*
 * Answers the HTTP requests of the calls plug-in: its settings, the switch of each channel,
 * recordings and the host's controls. Calls live in `store.calls` and switches in
 * `store.callSwitches`, both by channel id. The checks build on each other: `runningCall` finds
 * the call in a readable channel, `hostedCall` asks for its host or a system admin,
 * `controlledCall` first for the setting that allows host controls, and `target` for a session in
 * that call. `whileEnabled` shuts the whole table while the plug-in is off.
 */
import { isConversation, readableChannel } from '@server/channel/channel_access';
import { forbidden, invalid, notFound, Refusal } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { type Handler, routes } from '@server/http/router';
import { may } from '@server/role/roles';
import type { Store } from '@server/store';
import { Calls } from '@/constants/calls';
import { Permissions } from '@/constants/permissions';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiCallChannel, ApiCallJob } from '@/types/call';
import type { ApiPluginManifest } from '@/types/system';
import { stopScreen } from './media';
import { endCall, leave, makeHost } from './participants';
import { type Participant, PREFIX, showCall, tellChannel, tellUser, usersIn, type VoiceCall } from './voice_call';

type Request = Call<'channel'>;

export const CALLS_PATH = `/plugins/${Calls.PluginId}`;

export const callRoutes = whileEnabled(
  routes({
    'GET /version': ({ store }) => store.callSettings.version,
    'GET /config': ({ store }) => {
      // Leaves out the plug-in's own switch, and the version, which has a route of its own.
      const { pluginEnabled, version, ...config } = store.callSettings;
      return config;
    },
    'GET /turn-credentials': () => [],
    'GET /channels': ({ store, user }) =>
      [...new Set([...store.calls.keys(), ...store.callSwitches.keys()])]
        .filter((channelId) => store.channelMembers.has(channelId, user.id))
        .map((channelId) => showChannel(store, channelId)),
    'GET /:channel': (request) => showChannel(request.store, readableChannel(request).id),
    'POST /:channel': (request) => switchCalls(request),

    'POST /calls/:channel/end': (request) => endCall(request.chat, hostedCall(request)),
    'POST /calls/:channel/dismiss-notification': (request) => dismiss(request),
    'POST /calls/:channel/recording/start': (request) => startRecording(request),
    'POST /calls/:channel/recording/stop': (request) => stopRecording(request),

    'POST /calls/:channel/host/make': (request) => {
      const call = controlledCall(request);
      const userId = request.body.text('new_host_id');
      // The role can pass just to somebody who is in the call.
      if (!usersIn(call).has(userId)) throw invalid('new_host_id');
      makeHost(request.chat, call, userId);
    },
    'POST /calls/:channel/host/mute': (request) => command(request, target(request), WebsocketEvents.CALLS_HOST_MUTE),
    'POST /calls/:channel/host/mute-others': (request) => {
      for (const participant of controlledCall(request).participants.values()) {
        const { unmuted, user_id } = participant.session;
        // Compares users and not sessions, so the host's other devices are spared as well.
        // `unmuted` isn't touched here: it changes once the device sends "mute".
        if (unmuted && user_id !== request.user.id) command(request, participant, WebsocketEvents.CALLS_HOST_MUTE);
      }
    },
    'POST /calls/:channel/host/lower-hand': (request) =>
      command(request, target(request), WebsocketEvents.CALLS_HOST_LOWER_HAND),
    'POST /calls/:channel/host/screen-off': (request) => {
      const participant = target(request);
      // The device is told to stop, but the server doesn't wait for it: `stopScreen` ends the
      // feeds at once, and does nothing if this participant isn't presenting.
      command(request, participant, `${PREFIX}host_screen_off`);
      stopScreen(request.chat, participant);
    },
    'POST /calls/:channel/host/remove': (request) => {
      const participant = target(request);
      // Sent before `leave`, so the device learns the reason before its session ends.
      command(request, participant, WebsocketEvents.CALLS_HOST_REMOVED);
      leave(request.chat, participant);
    },
  }),
);

/** The calls plug-in's entry in the server's list of plug-ins. */
export const callsManifests = ({ callSettings: { pluginEnabled, version } }: Store): ApiPluginManifest[] =>
  pluginEnabled ? [{ id: Calls.PluginId, version: version.version ?? '' }] : [];

/**
 * Wraps each handler with a check that runs on every request, not once at the start, because the
 * settings can change while the server runs. When off, the routes answer as if there were no such
 * page.
 */
function whileEnabled(table: Record<string, Handler>) {
  const guard = (handler: Handler) => (request: Call) => {
    if (!request.store.callSettings.pluginEnabled) throw notFound('page');
    return handler(request);
  };
  return Object.fromEntries(Object.entries(table).map(([route, handler]) => [route, guard(handler)]));
}

/**
 * `enabled` has three states: true or false once somebody has switched the channel, and undefined
 * while the default applies.
 */
function showChannel({ calls, callSwitches }: Store, channel_id: string): ApiCallChannel {
  const call = calls.get(channel_id);
  return { channel_id, call: call && showCall(call), enabled: callSwitches.get(channel_id) };
}

/**
 * System admins may always switch calls on and off. Where these are on by default, so may the channel's admins, and in
 * a conversation everybody.
 */
function switchCalls(request: Request) {
  const { chat, store, user, body } = request;
  const channel = readableChannel(request);
  const { AllowEnableCalls, DefaultEnabled } = store.callSettings;
  const leads =
    isConversation(channel) || may(chat, user.id, { permission: Permissions.MANAGE_CHANNEL_ROLES, channel });
  // With the default on, a channel's admin passes if `AllowEnableCalls` is set. With the default
  // off, that same admin is refused and a system admin still passes.
  if (!isAdmin(request) && !(AllowEnableCalls && DefaultEnabled && leads)) throw forbidden();
  // Read raw, so that a text such as "true" is refused and not taken for a boolean.
  const enabled = body.all.enabled;
  if (typeof enabled !== 'boolean') throw invalid('enabled');
  store.callSwitches.set(channel.id, enabled);
  const event = enabled ? WebsocketEvents.CALLS_CHANNEL_ENABLED : WebsocketEvents.CALLS_CHANNEL_DISABLED;
  chat.hub.send(event, {}, { channel_id: channel.id });
  return { enabled };
}

/**
 * Open to anyone who can read the channel, in the call or not. Dismissing twice leaves the set as
 * it is but sends the event again.
 */
function dismiss(request: Request) {
  const call = runningCall(request);
  const userID = request.user.id;
  call.dismissed.add(userID);
  tellUser(request.chat, call, {
    userId: userID,
    event: WebsocketEvents.CALLS_USER_DISMISSED_NOTIFICATION,
    data: { userID, callID: call.id },
  });
}

/** Sets the states of a recording one after the other, but records nothing. */
function startRecording(request: Request) {
  const call = hostedCall(request);
  if (!request.store.callSettings.EnableRecordings) throw forbidden();
  // A recording that has ended has an `end_at` and doesn't stand in the way of a new one.
  if (call.recording && !call.recording.end_at) throw recordingRefused('A recording is already in progress.');
  const asked = { type: Calls.JOB_TYPE_RECORDING, init_at: request.store.now(), start_at: 0, end_at: 0 };
  setRecording(request, call, asked);
  // A copy with a start time, so the state announced just before isn't altered. The caller gets
  // this second one as the answer.
  return setRecording(request, call, { ...asked, start_at: request.store.now() });
}

function stopRecording(request: Request) {
  const call = hostedCall(request);
  if (!call.recording || call.recording.end_at) throw recordingRefused('No recording is in progress.');
  return setRecording(request, call, { ...call.recording, end_at: request.store.now() });
}

/**
 * Replaces the state as a whole and tells the channel. `callID` holds the channel's id here,
 * whereas `dismiss` sends the id of the call.
 */
function setRecording({ chat }: Request, call: VoiceCall, jobState: ApiCallJob) {
  call.recording = jobState;
  tellChannel(chat, call, { event: WebsocketEvents.CALLS_JOB_STATE, data: { callID: call.channelId, jobState } });
  return jobState;
}

const recordingRefused = (message: string) => new Refusal(400, 'plugin.calls.recording.app_error', message);

/** Tells a device what the host wants. It obeys, and reports the change as if its user had made it. */
function command({ chat }: Request, { call, session: { session_id, user_id } }: Participant, event: string) {
  tellUser(chat, call, { userId: user_id, event, data: { session_id, user_id } });
}

/**
 * The host's rights are checked first, so others get a refusal whether or not the session exists.
 */
function target(request: Request) {
  const participant = controlledCall(request).participants.get(request.body.text('session_id'));
  if (!participant) throw notFound('session');
  return participant;
}

function controlledCall(request: Request) {
  // Comes before the check of the host, so with the setting off system admins are refused, too.
  // Ending a call and recording go straight to `hostedCall` and don't depend on it.
  if (!request.store.callSettings.HostControlsAllowed) throw forbidden();
  return hostedCall(request);
}

/**
 * A system admin needn't be in the call to act as its host.
 */
function hostedCall(request: Request) {
  const call = runningCall(request);
  if (call.hostId !== request.user.id && !isAdmin(request)) throw forbidden();
  return call;
}

/**
 * The channel must be readable before the call is looked up, so outsiders don't learn whether one
 * is running.
 */
function runningCall(request: Request) {
  const call = request.store.calls.get(readableChannel(request).id);
  if (!call) throw notFound('call');
  return call;
}

const isAdmin = ({ chat, user }: Request) => may(chat, user.id, { permission: Permissions.MANAGE_SYSTEM });
