/*
 * Turns a typed "/call" command into an action on the call of the channel it was typed in. The
 * action word picks a branch, which checks the stored state first and then either returns a
 * refusal or hands the work to the join, leave, end or recording functions. Text that fits no
 * branch comes back as not handled. The recording branch goes through `switchRecording`, which
 * asks `whyNotStart` or `whyNotStop` for an objection before it sends a request.
 */
import type { IntlShape, MessageDescriptor } from 'react-intl';
import { getChannelsWithCalls } from '@/calls/state/channels_with_calls';
import { getCallsConfig, getCurrentCallIn } from '@/calls/state/stores';
import { areGroupCallsAllowed } from '@/calls/utils/config';
import type { CurrentCall } from '@/calls/utils/records';
import { RECORD, STOP_RECORDING } from '@/calls/utils/texts';
import { General } from '@/constants';
import { t } from '@/i18n/messages';
import { alertFailedChange } from '@/utils/alerts';
import { handleEndCall } from './end_call';
import { leaveCall } from './join';
import { leaveAndJoinWithAlert } from './join_flow';
import { startCallRecording, stopCallRecording } from './requests';

interface CallCommand {
  text: string;
  channelId: string;
  channelType: string;
  rootId: string;
}

/** If `handled` is false and there is no `error`, the command is sent to the server. */
interface Outcome {
  handled?: boolean;
  /** Tells the user why the command was refused. */
  error?: string;
}

/**
 * Runs "/call start", "join", "leave", "end" and "recording". `error` only says why a command was refused. If it fails
 * after it has begun, an alert says so.
 */
export async function handleCallsSlashCommand(
  serverUrl: string,
  intl: IntlShape,
  { text, channelId, channelType, rootId }: CallCommand,
): Promise<Outcome> {
  // Splits at each single space: "/call start Weekly sync" gives the action `start` and the words
  // `Weekly` and `sync`. A doubled space after the trigger makes the action empty, which ends in
  // the default case.
  const [trigger, action, ...words] = text.split(' ');
  if (trigger !== '/call') return { handled: false };
  const refuse = (reason: MessageDescriptor) => ({ error: intl.formatMessage(reason) });
  const callHere = getCurrentCallIn({ serverUrl, channelId });

  switch (action) {
    case 'start':
    case 'join':
      // Covers `join` too, since it goes on to the same function as `start`.
      if (channelType !== General.DM_CHANNEL && !areGroupCallsAllowed(getCallsConfig(serverUrl)))
        return refuse(DM_ONLY);
      // Only `start` minds an ongoing call; `join` goes on with or without one.
      if (action === 'start' && getChannelsWithCalls(serverUrl)[channelId]) return refuse(ALREADY_ONGOING);
      await leaveAndJoinWithAlert(intl, { serverUrl, channelId, title: words.join(' ') || undefined, rootId });
      return { handled: true };
    case 'leave':
      // `leaveCall` is given no channel, so without this check the command would also act on a
      // call in another channel.
      if (!callHere) return refuse(NOT_CONNECTED);
      leaveCall();
      return { handled: true };
    case 'end':
      await handleEndCall(serverUrl, channelId, intl);
      return { handled: true };
    case 'recording':
      // Comes before the connection check, so a bare "/call recording" reaches the server even
      // from a user who isn't in the call.
      if (!words.length) return { handled: false };
      return callHere ? switchRecording(callHere, words[0], intl) : refuse(NOT_CONNECTED);
    default:
      return { handled: false };
  }
}

async function switchRecording(call: CurrentCall, word: string | undefined, intl: IntlShape): Promise<Outcome> {
  if (word !== 'start' && word !== 'stop') return { handled: false };
  const reason = word === 'start' ? whyNotStart(call) : whyNotStop(call);
  if (reason) return { error: intl.formatMessage(reason) };
  const [request, label] = word === 'start' ? [startCallRecording, RECORD] : [stopCallRecording, STOP_RECORDING];
  // A failed request still counts as handled, so the command isn't sent to the server on top of
  // the alert.
  alertFailedChange(intl, await request(call.serverUrl, call.channelId), label);
  return { handled: true };
}

function whyNotStart({ recState, hostId, myUserId }: CurrentCall) {
  // A recording runs while its start is later than its end: a start of 2000 and an end of 1000
  // mean that a further one has begun since. This is asked before the host check, so it is also
  // the answer for users who aren't the host.
  if (recState && recState.start_at > recState.end_at) return ALREADY_RECORDING;
  return hostId === myUserId ? undefined : MAY_NOT_START;
}

function whyNotStop({ recState, hostId, myUserId }: CurrentCall) {
  if (!recState || recState.end_at > recState.start_at) return NOT_RECORDING;
  return hostId === myUserId ? undefined : MAY_NOT_STOP;
}

const DM_ONLY = {
  id: t('mobile.calls_group_calls_not_available'),
  defaultMessage: 'Calls are only available in DM channels.',
};
const ALREADY_ONGOING = {
  id: t('mobile.calls_start_call_exists'),
  defaultMessage: 'A call is already ongoing in the channel.',
};
const NOT_CONNECTED = {
  id: t('mobile.calls_not_connected'),
  defaultMessage: "You're not connected to a call in the current channel.",
};
const ALREADY_RECORDING = {
  id: t('mobile.calls_recording_start_in_progress'),
  defaultMessage: 'A recording is already in progress.',
};
const NOT_RECORDING = {
  id: t('mobile.calls_recording_stop_none_in_progress'),
  defaultMessage: 'No recording is in progress.',
};
const MAY_NOT_START = {
  id: t('mobile.calls_recording_start_no_permissions'),
  defaultMessage: "You don't have permissions to start a recording. Please ask the call host to start a recording.",
};
const MAY_NOT_STOP = {
  id: t('mobile.calls_recording_stop_no_permissions'),
  defaultMessage: "You don't have permissions to stop the recording. Please ask the call host to stop the recording.",
};
