// Requests to the calls plugin. Their results reach every device, this one included, as events.
import { attempt } from '@/actions/attempt';
import { orFoundDone } from '@/actions/lost_answer';
import { needsRecordingErrorAlert, needsRecordingWillBePostedAlert } from '@/calls/state/notices';
import { getCallsConfig, getCallsState } from '@/calls/state/stores';
import type { Call } from '@/calls/utils/records';
import type { Client } from '@/client/rest/client';
import type { ApiSuccess } from '@/types/system';
import { setChannelEnabled } from './call_state';
import { loadCallForChannel } from './load';

/**
 * What sets one change apart from another; `change` does the rest. `isMade` also gets undefined,
 * for a call that is over, and has to give a useful answer then.
 */
interface Change {
  name: string;
  ask: (client: Client) => Promise<ApiSuccess>;
  /** Whether the call is as `ask` would leave it. There is no call once it is over. */
  isMade: (call?: Call) => boolean;
}

/**
 * Somebody else may have changed the call in the same way meanwhile, or ended it. That is no failure, and shows then,
 * though the event that tells of it may still be on its way.
 */
const change = (serverUrl: string, channelId: string, { name, ask, isMade }: Change) =>
  attempt(`error on ${name}`, serverUrl, async ({ client }) => {
    // Asks the plugin again instead of reading the stores, which may lag behind. The load also
    // stores what it finds.
    const look = async () => {
      const { data } = await loadCallForChannel(serverUrl, channelId);
      // Without `data` the load has failed, and nothing is known about the call. The check matters
      // most for `endCall`: its `isMade(undefined)` is true, so a failed load would pass for a
      // call that is over.
      return data && isMade(data.call);
    };
    return { data: await orFoundDone(() => ask(client), look) };
  });

export const enableChannelCalls = (serverUrl: string, channelId: string, { enable }: { enable: boolean }) =>
  attempt('error on enableChannelCalls', serverUrl, async ({ client }) => {
    const { enabled } = await client.enableChannelCalls(channelId, { enabled: enable });
    // The plugin's answer decides. If false was asked and true comes back, the stored switch stays
    // as it was.
    if (enabled === enable) setChannelEnabled({ serverUrl, channelId }, enable);
    return {};
  });

/** Ends the call for everyone. */
export const endCall = (serverUrl: string, channelId: string) =>
  change(serverUrl, channelId, {
    name: 'endCall',
    ask: (client) => client.endCall(channelId),
    isMade: (call) => !call,
  });

export function startCallRecording(serverUrl: string, channelId: string) {
  // Comes before the request, because an event about the recording may arrive earlier than the
  // answer.
  needsRecordingErrorAlert();
  return change(serverUrl, channelId, {
    name: 'startCallRecording',
    ask: (client) => client.startCallRecording(channelId),
    isMade: (call) => isRecorded(call),
  });
}

export function stopCallRecording(serverUrl: string, channelId: string) {
  // A stop can end well or badly, so both notices are asked for, again ahead of the request.
  needsRecordingWillBePostedAlert();
  needsRecordingErrorAlert();
  return change(serverUrl, channelId, {
    name: 'stopCallRecording',
    ask: (client) => client.stopCallRecording(channelId),
    // Also true once the call is over, since `isRecorded(undefined)` is false.
    isMade: (call) => !isRecorded(call),
  });
}

/**
 * A recording counts from the moment it has a record, even with a `start_at` of 0. With an
 * `end_at` of 9, or with an error, it no longer does.
 */
const isRecorded = (call?: Call) => Boolean(call?.recState && !call.recState.end_at && !call.recState.err);

/** Stops the ringing on all of the user's devices. Only servers with ringing are asked. */
export const dismissIncomingCall = (serverUrl: string, channelId: string) =>
  attempt('error on dismissIncomingCall', serverUrl, async (server) =>
    getCallsConfig(serverUrl).EnableRinging ? { data: await server.client.dismissCall(channelId) } : {},
  );

export const hostMake = (serverUrl: string, channelId: string, newHostId: string) =>
  change(serverUrl, channelId, {
    name: 'hostMake',
    ask: (client) => client.hostMake(channelId, newHostId),
    // Somebody who isn't in the call can't become its host, so nothing is left to do then. The
    // same holds when there is no call.
    isMade: (call) => call?.hostId === newHostId || !isIn(call, newHostId),
  });

/**
 * Searches the values, because sessions are keyed by session id and not by user id.
 */
const isIn = (call: Call | undefined, id: string) =>
  Object.values(call?.sessions ?? {}).some(({ userId }) => userId === id);

export const hostMuteSession = (serverUrl: string, channelId: string, sessionId: string) =>
  change(serverUrl, channelId, {
    name: 'hostMute',
    ask: (client) => client.hostMute(channelId, sessionId),
    // Compares with false on purpose. A session that has left gives undefined, which counts as
    // muted; a test for true would report a failure.
    isMade: (call) => call?.sessions[sessionId]?.muted !== false,
  });

export const hostMuteOthers = (serverUrl: string, channelId: string) =>
  change(serverUrl, channelId, {
    name: 'hostMuteOthers',
    ask: (client) => client.hostMuteOthers(channelId),
    // The user's own session may stay unmuted, as only the others are meant. With no sessions at
    // all, `every` is true.
    isMade: (call) =>
      Object.values(call?.sessions ?? {}).every(
        ({ muted, userId }) => muted || userId === getCallsState(serverUrl).myUserId,
      ),
  });

export const hostStopScreenshare = (serverUrl: string, channelId: string, sessionId: string) =>
  change(serverUrl, channelId, {
    name: 'hostStopScreenshare',
    ask: (client) => client.hostScreenOff(channelId, sessionId),
    // Holds when nobody shares, when another session does, and when the call is over.
    isMade: (call) => call?.screenOn !== sessionId,
  });

export const hostLowerHand = (serverUrl: string, channelId: string, sessionId: string) =>
  change(serverUrl, channelId, {
    name: 'hostLowerHand',
    ask: (client) => client.hostLowerHand(channelId, sessionId),
    // A lowered hand is 0 and a missing session gives undefined, so both count as done. A hand
    // raised with the value 5 doesn't.
    isMade: (call) => !call?.sessions[sessionId]?.raisedHand,
  });

export const hostRemove = (serverUrl: string, channelId: string, sessionId: string) =>
  change(serverUrl, channelId, {
    name: 'hostRemove',
    ask: (client) => client.hostRemove(channelId, sessionId),
    // The session is gone whether it was removed, left by itself or ended with the call.
    isMade: (call) => !call?.sessions[sessionId],
  });
