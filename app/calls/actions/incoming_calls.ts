/** Offers the calls that others start in direct and group messages. Each of them may ring once. */
import { startRingtone, stopRingtone } from '@platform/calls/ringtone';
import { Navigation } from '@platform/navigation/navigation';
import { AppState } from '@platform/react_native/app_state';
import { Platform } from '@platform/react_native/platform';
import type { AppStateStatus } from 'react-native';
import { attemptLocally } from '@/actions/attempt';
import { about, inOrder } from '@/actions/order';
import {
  getCallsConfig,
  getCallsState,
  getCurrentCall,
  getCurrentCallIn,
  getGlobalCallsState,
  getIncomingCalls,
  resetServerCalls,
  setCallsState,
  setIncomingCalls,
} from '@/calls/state/stores';
import { type Call, type CallPlace, ChannelType, callKey, type IncomingCall, isAt } from '@/calls/utils/records';
import { General } from '@/constants';
import { Calls, Ringtone } from '@/constants/calls';
import { getChannelById } from '@/database/queries/channel';
import { getCurrentUser, getUserById } from '@/database/queries/user';
import { isDMorGM } from '@/utils/channel/channel';
import { isMainActivity } from '@/utils/device';
import { logDebug } from '@/utils/log';

/**
 * Adds those of `calls` that are meant for the user to the incoming calls. With `keepExisting` false, `calls` are all
 * calls of the server, and incoming calls that are over are removed.
 */
export async function processIncomingCalls(
  serverUrl: string,
  calls: Call[],
  { keepExisting = true }: { keepExisting?: boolean } = {},
): Promise<void> {
  if (!getCallsConfig(serverUrl).EnableRinging) return;
  const candidates = calls.filter(({ id, channelId }) => isOnOffer({ serverUrl, channelId }, id));
  const read = await Promise.all(candidates.map((call) => readIncomingCall(serverUrl, call)));

  // While the channels were read, a call may have ended, or may have been answered or declined.
  const isStillOnOffer = (listed: IncomingCall) => isOnOffer(listed, listed.callID);
  const kept = getIncomingCalls().incomingCalls.filter(
    (listed) => keepExisting || listed.serverUrl !== serverUrl || isStillOnOffer(listed),
  );
  const added = read.flatMap(({ incoming }) =>
    incoming && isStillOnOffer(incoming) && !kept.some((listed) => keyOf(listed) === keyOf(incoming)) ? incoming : [],
  );
  if (added.length || kept.length < getIncomingCalls().incomingCalls.length) listIncomingCalls([...kept, ...added]);
}

/** Whether the call is still running, was started by somebody else, and was neither joined nor declined by the user. */
function isOnOffer(place: CallPlace, callId: string) {
  const { myUserId, calls } = getCallsState(place.serverUrl);
  const call = calls[place.channelId];
  if (!myUserId || call?.id !== callId || getCurrentCallIn(place)) return false;
  const hasJoined = Object.values(call.sessions).some(({ userId }) => userId === myUserId);
  return call.ownerId !== myUserId && !call.dismissed[myUserId] && !hasJoined;
}

const readIncomingCall = (serverUrl: string, { id, channelId, ownerId, startTime }: Call) =>
  attemptLocally('error on processIncomingCalls', serverUrl, async ({ database }) => {
    // When two people call each other for the first time, their channel may still be on its way into the store.
    const channel = await inOrder(serverUrl, [about.channel(channelId)], () => getChannelById(database, channelId));
    if (!channel) {
      logDebug('calls: processIncomingCalls could not find channel by id', channelId, 'for serverUrl', serverUrl);
    }
    if (!channel || !isDMorGM(channel)) return { incoming: undefined };
    const incoming: IncomingCall = {
      serverUrl,
      myUserId: getCallsState(serverUrl).myUserId,
      callID: id,
      callerID: ownerId,
      callerModel: await getUserById(database, ownerId),
      channelId,
      startAt: startTime,
      type: channel.type === General.DM_CHANNEL ? ChannelType.DM : ChannelType.GM,
    };
    return { incoming };
  });

/** Removes an incoming call and stops its ringing. If the user joins and leaves that call, it may be offered again. */
export const withdrawIncomingCall = (place: CallPlace): void => dropIncomingCalls((listed) => isAt(listed, place));

/** Removes an incoming call, stops its ringing, and never offers it again on this device. Doesn't tell the server. */
export function removeIncomingCall(place: CallPlace): void {
  if (!getCallsConfig(place.serverUrl).EnableRinging) return;
  withdrawIncomingCall(place);
  markCallDismissed(place);
}

/** Remembers on this device whether the user has declined the channel's call. */
export function markCallDismissed({ serverUrl, channelId }: CallPlace, { isDismissed = true } = {}): void {
  const state = getCallsState(serverUrl);
  const call = state.calls[channelId];
  if (!call) return;
  const dismissed = { ...call.dismissed, [state.myUserId]: isDismissed };
  setCallsState(serverUrl, { ...state, calls: { ...state.calls, [channelId]: { ...call, dismissed } } });
}

/** Removes everything about the calls of a server whose session has ended. */
export function forgetServerCalls(serverUrl: string): void {
  dropIncomingCalls((listed) => listed.serverUrl === serverUrl);
  resetServerCalls(serverUrl);
}

function dropIncomingCalls(isDropped: (listed: IncomingCall) => boolean) {
  const { incomingCalls } = getIncomingCalls();
  if (incomingCalls.some(isDropped)) listIncomingCalls(incomingCalls.filter((listed) => !isDropped(listed)));
}

/** Sets the list of incoming calls. If the call that rings isn't in it, another one rings in its place. */
function listIncomingCalls(calls: IncomingCall[]) {
  if (!calls.some((call) => keyOf(call) === getIncomingCalls().currentRingingCallId)) stopIncomingCallsRinging();
  setIncomingCalls({ ...getIncomingCalls(), incomingCalls: calls.toSorted((a, b) => a.startAt - b.startAt) });
  ringForWaitingCalls();
}

/** Rings for the oldest call that hasn't rung yet, unless another one rings. */
export function ringForWaitingCalls(): void {
  for (const { serverUrl, callID } of getIncomingCalls().incomingCalls)
    void playIncomingCallsRinging(serverUrl, callID);
}

/**
 * Rings for an incoming call, unless it has rung before or the user is busy. While the app is locked or waits for an
 * answer, nobody could see who calls, nor silence it, so it rings afterwards.
 */
export async function playIncomingCallsRinging(serverUrl: string, callID: string): Promise<void> {
  const key = callKey(serverUrl, callID);
  await Navigation.whenFree();
  if (!shouldRing(key)) return;
  const { ringtone } = await getRingtone(serverUrl);
  if (!ringtone || !shouldRing(key)) return;

  const incoming = getIncomingCalls();
  setIncomingCalls({
    ...incoming,
    currentRingingCallId: key,
    callIdHasRung: { ...incoming.callIdHasRung, [key]: true },
  });
  startRingtone(ringtone, Calls.RINGTONE_VIBRATE_PATTERN);
  setTimeout(() => {
    if (getIncomingCalls().currentRingingCallId !== key) return;
    stopIncomingCallsRinging();
    ringForWaitingCalls();
  }, Calls.RING_LENGTH);
}

function shouldRing(key: ReturnType<typeof callKey>) {
  const { incomingCalls, callIdHasRung, currentRingingCallId } = getIncomingCalls();
  const isBusy = getCurrentCall() || getGlobalCallsState().joining;
  if (isBusy || currentRingingCallId || AppState.currentState !== 'active') return false;
  return !callIdHasRung[key] && incomingCalls.some((listed) => keyOf(listed) === key);
}

const keyOf = ({ serverUrl, callID }: IncomingCall) => callKey(serverUrl, callID);

/**
 * Returns the name of the user's ringtone, or undefined if the user has turned the sound off or isn't to be disturbed.
 * Settings for phones override those for desktops.
 */
const getRingtone = (serverUrl: string) =>
  attemptLocally('error on getRingtone', serverUrl, async ({ database }) => {
    const user = await getCurrentUser(database);
    const props = user?.notifyProps ?? {};
    if (user?.status === General.DND || user?.status === General.OUT_OF_OFFICE) return { ringtone: undefined };
    if ((props.calls_mobile_sound || props.calls_desktop_sound) !== 'true') return { ringtone: undefined };
    const chosen = props.calls_mobile_notification_sound || props.calls_notification_sound;
    const name = Object.values(Ringtone).find((known) => known === chosen) ?? Calls.RINGTONE_DEFAULT;
    return { ringtone: `calls_${name.toLowerCase()}` };
  });

/**
 * Stops the ringing when the app leaves the foreground. When the app comes back, only calls that haven't rung yet do.
 */
export function callsOnAppStateChange(state: AppStateStatus): void {
  if (Platform.OS === 'android' && !isMainActivity()) return;
  if (state === 'inactive' || state === 'background') stopIncomingCallsRinging();
  if (state === 'active') ringForWaitingCalls();
}

export function stopIncomingCallsRinging(): void {
  const incoming = getIncomingCalls();
  if (!incoming.currentRingingCallId) return;
  stopRingtone();
  setIncomingCalls({ ...incoming, currentRingingCallId: undefined });
}
