// Joins and leaves the call that this device is in, and passes on what the user does in it.
import { Navigation } from '@platform/navigation/navigation';
import type { IntlShape } from 'react-intl';
import { forceLogoutIfNecessary } from '@/actions/remote/logout';
import { getCurrentCall } from '@/calls/state/stores';
import { endCallConfirmationAlert, noMicrophoneAlert, showErrorAlertOnClose } from '@/calls/utils/alerts';
import { JoinRefusal } from '@/calls/utils/errors';
import { EndCallReturn } from '@/calls/utils/records';
import { t } from '@/i18n/messages';
import { alertFailedChange } from '@/utils/alerts';
import { logDebug } from '@/utils/log';
import { getErrorMessage, getFullErrorMessage } from '@/utils/server/client_error';
import { setSpeakerphoneOn } from './audio';
import { followCallThread } from './call_state';
import type { CallConnection, ConnectionOptions, ReactionEmoji } from './connection/connection';
import { myselfLeftCall, newCurrentCall, setScreenShareURL } from './current_call';
import { forgetServerCalls } from './incoming_calls';
import { checkIsCallsPluginEnabled, loadCallForChannel } from './load';
import { endCall } from './requests';

const CHECK_CONNECTION = {
  id: t('mobile.calls_join_failed'),
  defaultMessage: 'We couldn’t connect to the call. Please check your connection and try again.',
};
const NOT_ENABLED = { id: t('mobile.calls_not_available_title'), defaultMessage: 'Calls is not enabled' };

/** Both fields are undefined if the join was given up, because `leaveCall` or another `joinCall` was called. */
interface JoinResult {
  /** The channel's id. */
  data?: string;
  error?: Error;
}

/** Lasts from the moment when a call becomes the current call until it no longer is. */
interface Stay {
  intl: IntlShape;
  /** Undefined until the connection is created. */
  connection?: CallConnection;
  /** Clears the current call, and shows the reason to the user if there is one. Does nothing after the first call. */
  close(reason?: Error): void;
}

let stay: Stay | undefined;
/** The newest join, until it has succeeded or failed. `abort` can stop it at any step. */
let joining: { serverUrl: string; stay?: Stay; abort(): void } | undefined;

interface JoinCallOptions {
  myUserId: string;
  hasMicPermission: boolean;
  intl: IntlShape;
  title?: string;
  rootId?: string;
  /** Ends this join, and nothing else: a call that the device is still in goes on, and so does one that stands. */
  givenUp?: AbortSignal | undefined;
}

/** Joins a call. Leaves the call that the device is in, but only if the new server supports calls. */
export async function joinCall(
  serverUrl: string,
  channelId: string,
  { myUserId, hasMicPermission, intl, title, rootId, givenUp }: JoinCallOptions,
): Promise<JoinResult> {
  joining?.abort();
  const controller = new AbortController();
  const { signal } = controller;
  const own: typeof joining = { serverUrl, abort: () => controller.abort() };
  joining = own;
  const giveUp = () => {
    own.abort();
    end(own.stay);
  };
  givenUp?.addEventListener('abort', giveUp);
  try {
    // The call may have ended while the main websocket was down. Then `givenUp` aborts, before another call begins.
    const [{ data: isEnabled, error }] = await Promise.all([
      checkIsCallsPluginEnabled(serverUrl),
      loadCallForChannel(serverUrl, channelId),
    ]);
    signal.throwIfAborted();
    if (error) return { error: explainFailedJoin(error) };
    if (!isEnabled) return { error: Object.assign(new Error('calls plugin not enabled'), { intl: NOT_ENABLED }) };

    end(stay);
    setSpeakerphoneOn(false);
    newCurrentCall(serverUrl, channelId, myUserId);
    own.stay = beginStay(intl);
    await connect(own.stay, { serverUrl, channelId, hasMicPermission, title, rootId, signal });
    void followCallThread(serverUrl, channelId);
    return { data: channelId };
  } catch (error) {
    // Not `stay`, which may belong to a newer join by now.
    end(own.stay);
    if (signal.aborted) return {};
    logDebug('error on joinCall', getFullErrorMessage(error));
    await forceLogoutIfNecessary(serverUrl, error);
    return { error: explainFailedJoin(error) };
  } finally {
    givenUp?.removeEventListener('abort', giveUp);
    if (joining === own) joining = undefined;
  }
}

/**
 * Leaves the call, even if the join is still under way. With a `reason` it was others who ended this call: the user is
 * told so, and goes on joining another one.
 */
export function leaveCall(reason?: Error) {
  if (!reason || joining?.stay === stay) joining?.abort();
  end(stay, reason);
}

/** Leaves and forgets the calls of a server whose session has ended. A call on another server continues. */
export function endServerCalls(serverUrl: string) {
  if (joining?.serverUrl === serverUrl) joining.abort();
  if (getCurrentCall()?.serverUrl === serverUrl) end(stay);
  forgetServerCalls(serverUrl);
}

interface LeaveCallConfirmationOptions {
  otherParticipants: boolean;
  isAdmin: boolean;
  isHost: boolean;
  serverUrl: string;
  channelId: string;
  onLeft?: () => void;
}

/**
 * Asks the user whether to leave the call, and offers a host or admin to end it for everyone. `onLeft` runs afterwards,
 * but not if ending the call has failed.
 */
export async function leaveCallConfirmation(
  intl: IntlShape,
  { otherParticipants, isAdmin, isHost, serverUrl, channelId, onLeft }: LeaveCallConfirmationOptions,
) {
  const answer = await endCallConfirmationAlert(intl, { showEndForEveryone: (isHost || isAdmin) && otherParticipants });
  if (answer === EndCallReturn.Cancel) return;
  if (answer === EndCallReturn.LeaveCall) {
    leaveCall();
  } else {
    const answer = await endCall(serverUrl, channelId);
    if (answer.error) return alertFailedChange(intl, answer);
    // The plugin's event would also close the call, but it doesn't arrive while the main websocket is down.
    if (isCurrent(serverUrl, channelId)) leaveCall();
  }
  onLeft?.();
}

export const muteMyself = () => stay?.connection?.mute();

/** Does nothing while the app is locked: a join may end behind the lock, where nobody could mute themselves. */
export function unmuteMyself() {
  if (stay && !Navigation.isHeld()) void unmute(stay);
}

async function unmute(own: Stay) {
  const hasMicrophone = await own.connection?.unmute();
  if (hasMicrophone === false && stay === own) noMicrophoneAlert(own.intl);
}

/** Opens the microphone after the user has granted the permission during the call. */
export const initializeVoiceTrack = () => void stay?.connection?.initializeVoiceTrack();

export const raiseHand = () => stay?.connection?.raiseHand();

export const unraiseHand = () => stay?.connection?.unraiseHand();

export const sendReaction = (emoji: ReactionEmoji) => stay?.connection?.sendReaction(emoji);

function beginStay(intl: IntlShape) {
  const own: Stay = {
    intl,
    close(reason) {
      if (stay !== own) return;
      stay = undefined;
      myselfLeftCall();
      if (!reason) return;
      logDebug('calls: error on close', getFullErrorMessage(reason));
      showErrorAlertOnClose(reason, intl);
    },
  };
  stay = own;
  return own;
}

function end(ending: Stay | undefined, reason?: Error) {
  if (ending?.connection) ending.connection.disconnect(reason);
  else ending?.close(reason);
}

async function connect(own: Stay, options: Omit<ConnectionOptions, 'onScreenShare'> & { signal: AbortSignal }) {
  const { serverUrl, channelId, signal } = options;
  const { newConnection } = await import('./connection/connection');
  signal.throwIfAborted();
  own.connection = await newConnection({ ...options, onClose: own.close, onScreenShare: setScreenShareURL });
  if (signal.aborted) own.connection.disconnect();
  await own.connection.waitForPeerConnection();
  // The event that names this device's session is missed while the main websocket is down. Without a session the call's
  // bar wouldn't show, and nobody could mute or leave.
  if (stay === own && !getCurrentCall()?.connected) await loadCallForChannel(serverUrl, channelId);
  signal.throwIfAborted();
  if (!getCurrentCall()?.connected) throw new Error("the server didn't name this device's session");
}

/** Adds a text for the user, who needn't know the technical reason. That of a refusal is meant for them. */
export function explainFailedJoin(error: unknown) {
  if (error instanceof JoinRefusal) return error;
  const explained = new Error(`unable to connect to the voice call: ${getErrorMessage(error)}`);
  return Object.assign(explained, { intl: CHECK_CONNECTION });
}

function isCurrent(serverUrl: string, channelId: string) {
  const call = getCurrentCall();
  return call?.serverUrl === serverUrl && call.channelId === channelId;
}
