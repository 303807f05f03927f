/**
 * Joins and leaves the call that this device is in, and passes on what the user does in it.
 *
 * | A join is    | while                                        | and is ended by                                   |
 * | ------------ | -------------------------------------------- | ------------------------------------------------- |
 * | asking       | `join_flow.ts` asks the user and the browser | `givenUp`                                         |
 * | `checking`   | the server is asked whether it has calls     | `givenUp`, `leaveCall()`, a logout, a newer join  |
 * | `connecting` | its call is the current one, without sound   | the same, `leaveCall(reason)`, a failure          |
 * | `joined`     | the user is in the call                      | `leaveCall`, a logout, the end of the connection, |
 * |              |                                              | a newer join as soon as it is `connecting`        |
 *
 * The signal `givenUp` comes when the user no longer wants to join, or when the call that they wanted to join ends.
 */
import { Navigation } from '@platform/navigation/navigation';
import type { IntlShape } from 'react-intl';
import { forceLogoutIfNecessary } from '@/actions/remote/logout';
import { getCurrentCall, getCurrentCallIn } from '@/calls/state/stores';
import {
  announceMicrophone,
  endCallConfirmationAlert,
  noMicrophoneAlert,
  showErrorAlertOnClose,
} from '@/calls/utils/alerts';
import { JoinRefusal } from '@/calls/utils/errors';
import { type CallPlace, EndCallReturn } from '@/calls/utils/records';
import { END_CALL } from '@/calls/utils/texts';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { alertFailedChange } from '@/utils/alerts';
import { emptyFunction } from '@/utils/general';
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

interface Join extends CallPlace {
  state: 'checking' | 'connecting' | 'joined';
  intl: IntlShape;
  /** Aborted by whoever ends the join. */
  ending: AbortController;
  /** Undefined until the connection is created. */
  connection?: CallConnection;
}

/** Those that haven't ended. There are two while somebody who is in a call joins another one. */
const joins = new Set<Join>();

/** The join of the current call. */
const current = () => [...joins].find(({ state }) => state !== 'checking');

interface JoinCallOptions {
  myUserId: string;
  hasMicPermission: boolean;
  intl: IntlShape;
  title?: string;
  rootId?: string;
  /** Ends this join while it is under way. Does nothing to a call that the user is in, be it this one or another. */
  givenUp?: AbortSignal | undefined;
}

/** Joins a call. Leaves the call that the device is in, but only if the new server supports calls. */
export async function joinCall(
  { serverUrl, channelId }: CallPlace,
  { myUserId, hasMicPermission, intl, title, rootId, givenUp }: JoinCallOptions,
): Promise<JoinResult> {
  // A call that the user is in goes on until this join takes its place.
  for (const { state, ending } of joins) if (state !== 'joined') ending.abort();
  const join: Join = { state: 'checking', serverUrl, channelId, intl, ending: new AbortController() };
  const { signal } = join.ending;
  joins.add(join);
  const giveUp = () => end(join);
  givenUp?.addEventListener('abort', giveUp);
  const plugin = import('./connection/connection').then(({ fetchPlugin }) => fetchPlugin(serverUrl));
  plugin.catch(emptyFunction); // matters only to a join that gets as far as `connect`
  try {
    // Loading the call shows whether it still runs. If not, `join_flow.ts` aborts `givenUp` before another call begins.
    const [{ data: isEnabled, error }] = await Promise.all([
      checkIsCallsPluginEnabled(serverUrl),
      loadCallForChannel(serverUrl, channelId),
    ]);
    signal.throwIfAborted();
    if (error) return { error: explainFailedJoin(error) };
    if (!isEnabled) return { error: Object.assign(new Error('calls plugin not enabled'), { intl: NOT_ENABLED }) };

    end(current());
    setSpeakerphoneOn(false);
    newCurrentCall(join, myUserId);
    join.state = 'connecting';
    await connect(join, { serverUrl, channelId, hasMicPermission, title, rootId, plugin });
    join.state = 'joined';
    void followCallThread(join);
    return { data: channelId };
  } catch (error) {
    const isUnwanted = signal.aborted;
    end(join);
    if (isUnwanted) return {};
    logDebug('error on joinCall', getFullErrorMessage(error));
    await forceLogoutIfNecessary(serverUrl, error);
    return { error: explainFailedJoin(error) };
  } finally {
    givenUp?.removeEventListener('abort', giveUp);
    if (join.state === 'checking') joins.delete(join);
  }
}

/**
 * Leaves the call, even if the join is still under way. With a `reason` it was others who ended this call: the user is
 * told so, and goes on joining another one.
 */
export function leaveCall(reason?: Error) {
  if (reason) end(current(), reason);
  else for (const join of joins) end(join);
}

/** Leaves and forgets the calls of a server whose session has ended. A call on another server continues. */
export function endServerCalls(serverUrl: string) {
  for (const join of joins) if (join.serverUrl === serverUrl) end(join);
  forgetServerCalls(serverUrl);
}

interface LeaveCallConfirmationOptions extends CallPlace {
  otherParticipants: boolean;
  isAdmin: boolean;
  isHost: boolean;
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
    if (answer.error) return alertFailedChange(intl, answer, END_CALL);
    // The plugin's event would also close the call, but it doesn't arrive while the main websocket is down.
    if (getCurrentCallIn({ serverUrl, channelId })) leaveCall();
  }
  onLeft?.();
}

export const muteMyself = () => current()?.connection?.mute();

/** Mutes the user because the host wants it, and says so to those who can't see it. */
export function muteForHost() {
  const join = current();
  muteMyself();
  if (join) announceMicrophone(join.intl, { isMuted: true });
}

/**
 * Does nothing while the app or the call's server is locked: a join may end behind the lock, where nobody could mute
 * themselves.
 */
export function unmuteMyself() {
  const join = current();
  if (join && !Navigation.isHeld() && !SecurityManagerSingleton.awaitsUnlock(join.serverUrl)) void unmute(join);
}

async function unmute(join: Join) {
  const hasMicrophone = await join.connection?.unmute();
  if (hasMicrophone === false && joins.has(join)) void noMicrophoneAlert(join.intl);
}

/** Opens the microphone after the user has granted the permission during the call. */
export const initializeVoiceTrack = () => void current()?.connection?.initializeVoiceTrack();

export const raiseHand = () => current()?.connection?.raiseHand();

export const unraiseHand = () => current()?.connection?.unraiseHand();

export const sendReaction = (emoji: ReactionEmoji) => current()?.connection?.sendReaction(emoji);

/** Ends the join, whatever its state is. With a `reason`, the user is told why their call is over. */
function end(join: Join | undefined, reason?: Error) {
  join?.ending.abort();
  if (join?.connection) join.connection.disconnect(reason);
  else if (join) close(join, reason);
}

/** Clears the current call if it is that of `join`. Does nothing after the first call. */
function close(join: Join, reason?: Error) {
  if (!joins.delete(join) || join.state === 'checking') return;
  myselfLeftCall({ byChoice: !reason && join.ending.signal.aborted });
  if (!reason) return;
  logDebug('calls: error on close', getFullErrorMessage(reason));
  showErrorAlertOnClose(reason, join.intl);
}

async function connect(join: Join, options: Omit<ConnectionOptions, 'onScreenShare'>) {
  const { serverUrl, channelId } = options;
  const { signal } = join.ending;
  const { newConnection } = await import('./connection/connection');
  signal.throwIfAborted();
  const onClose = (reason?: Error) => close(join, reason);
  join.connection = await newConnection({ ...options, signal, onClose, onScreenShare: setScreenShareURL });
  if (signal.aborted) join.connection.disconnect();
  await join.connection.waitForPeerConnection();
  // The event that names this device's session is missed while the main websocket is down. Without a session the call's
  // bar wouldn't show, and nobody could mute or leave.
  if (joins.has(join) && !getCurrentCall()?.connected) await loadCallForChannel(serverUrl, channelId);
  signal.throwIfAborted();
  if (!getCurrentCall()?.connected) throw new Error("the server didn't name this device's session");
}

/** Adds a text for the user, who needn't know the technical reason. That of a refusal is meant for them. */
export function explainFailedJoin(error: unknown) {
  if (error instanceof JoinRefusal) return error;
  const explained = new Error(`unable to connect to the voice call: ${getErrorMessage(error)}`);
  return Object.assign(explained, { intl: CHECK_CONNECTION });
}
