/**
 * All buttons and commands that join a call go through here: first come the questions and permissions, then the join,
 * and an alert if that fails.
 */
import { request } from '@platform/permissions/permissions';
import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { attemptLocally } from '@/actions/attempt';
import { noteAnsweredCall } from '@/calls/state/answered_call';
import { getChannelsWithCalls, observeChannelsWithCalls } from '@/calls/state/channels_with_calls';
import { needsRecordingAlert, spendNotice } from '@/calls/state/notices';
import { getCallsConfig, getCallsState, getCurrentCall, getGlobalCallsState } from '@/calls/state/stores';
import { errorAlert, showErrorAlertOnClose } from '@/calls/utils/alerts';
import { callLostErr } from '@/calls/utils/errors';
import { getChannelById } from '@/database/queries/channel';
import { getCurrentUser } from '@/database/queries/user';
import { t } from '@/i18n/messages';
import { isTypeDMorGM } from '@/utils/channel/channel';
import { isSystemAdmin } from '@/utils/user/user';
import { setJoiningChannelId, setMicPermissionsGranted } from './current_call';
import { removeIncomingCall, stopIncomingCallsRinging } from './incoming_calls';
import { explainFailedJoin, joinCall, unmuteMyself } from './join';
import { loadCallForChannel } from './load';
import { dismissIncomingCall } from './requests';

interface Target {
  serverUrl: string;
  channelId: string;
  isDMorGM: boolean;
  /** Whether the channel has no call yet, so that joining starts one. */
  newCall: boolean;
  title?: string;
  rootId?: string;
  /** Aborted when the user no longer wants to join, which may be while the browser asks for the microphone. */
  givenUp?: AbortSignal;
}

/**
 * Joins the channel's call or starts one, and returns whether that worked. Asks before leaving another call. If the call
 * that one wanted to join ends first, no other is started, which would ring for people who have just hung up.
 */
export async function leaveAndJoinWithAlert(
  intl: IntlShape,
  serverUrl: string,
  { channelId, ...options }: Pick<Target, 'channelId' | 'title' | 'rootId' | 'givenUp'>,
): Promise<boolean> {
  const newCall = !getChannelsWithCalls(serverUrl)[channelId];
  const next = await readChannel(serverUrl, channelId);
  const current = getCurrentCall();
  if (current?.serverUrl === serverUrl && current.channelId === channelId) return true;
  const left = current && (await readChannel(current.serverUrl, current.channelId));
  if (next.error || left?.error) return false;
  if (left && !(await confirmSwitch(intl, { newCall, left, next }))) return false;
  const target = { ...options, serverUrl, channelId, isDMorGM: next.isDMorGM, newCall };
  return newCall ? doJoinCall(intl, target) : joinWhileItRuns(intl, target);
}

async function joinWhileItRuns(intl: IntlShape, { givenUp, ...target }: Target) {
  const ended = new AbortController();
  const watch = observeChannelsWithCalls(target.serverUrl).subscribe((withCalls) => {
    if (!withCalls[target.channelId]) ended.abort();
  });
  const signal = AbortSignal.any(givenUp ? [givenUp, ended.signal] : [ended.signal]);
  const hasJoined = await untilAborted(signal, doJoinCall(intl, { ...target, givenUp: signal }));
  watch.unsubscribe();
  const isSignedIn = getCallsState(target.serverUrl).myUserId !== ''; // logging out ends the join too
  if (ended.signal.aborted && !givenUp?.aborted && isSignedIn) showErrorAlertOnClose(callLostErr, intl);
  return hasJoined;
}

/** Returns as soon as `signal` aborts, though the server or the browser may still owe `join` an answer. */
const untilAborted = <Result>(signal: AbortSignal, join: Promise<Result>) =>
  Promise.race([join, new Promise<false>((resolve) => signal.addEventListener('abort', () => resolve(false)))]);

let offeredJoin: AbortController | undefined;

/**
 * Joins a call from its post or its banner. Meanwhile both show "Joining...", and further presses do nothing, until
 * `giveUpOfferedCall` is called.
 */
export async function joinOfferedCall(intl: IntlShape, serverUrl: string, channelId: string): Promise<void> {
  const isJoining = () => getGlobalCallsState().joiningChannelId === channelId;
  if (isJoining()) return;
  giveUpOfferedCall(); // which may be another channel's
  setJoiningChannelId(channelId);
  offeredJoin = new AbortController();
  const { signal } = offeredJoin;
  try {
    await untilAborted(signal, joinIfItRuns(intl, serverUrl, { channelId, givenUp: signal }));
  } finally {
    if (isJoining()) setJoiningChannelId(null);
  }
}

/** The post of a call offers it before the app knows which calls run, and when the call has ended unheard. */
async function joinIfItRuns(intl: IntlShape, serverUrl: string, target: { channelId: string; givenUp: AbortSignal }) {
  const { channelId, givenUp } = target;
  if (!getChannelsWithCalls(serverUrl)[channelId]) {
    const answer = await loadCallForChannel(serverUrl, channelId);
    if (givenUp.aborted) return;
    if (answer.error) return errorAlert(explainFailedJoin(answer.error), intl);
    if (!answer.data?.call) return showErrorAlertOnClose(callLostErr, intl);
  }
  await leaveAndJoinWithAlert(intl, serverUrl, target);
}

export const giveUpOfferedCall = () => offeredJoin?.abort();

const readChannel = (serverUrl: string, channelId: string) =>
  attemptLocally('failed to getServerDatabase in leaveAndJoinWithAlert', serverUrl, async ({ database }) => {
    const channel = await getChannelById(database, channelId);
    return { displayName: channel?.displayName ?? '', isDMorGM: isTypeDMorGM(channel?.type) };
  });

async function doJoinCall(intl: IntlShape, { serverUrl, channelId, isDMorGM, newCall, ...options }: Target) {
  const { user } = await readCurrentUser(serverUrl);
  if (!user) return false;
  if (newCall && !mayStartCall(serverUrl, channelId, user.roles)) {
    contactAdminAlert(intl);
    return false;
  }

  stopIncomingCallsRinging(); // now, since the browser may ask for the microphone first
  needsRecordingAlert();
  spendNotice('willBePosted');
  const hasMicrophone = (await request('microphone')) === 'granted';
  if (options.givenUp?.aborted) return false;
  setMicPermissionsGranted(hasMicrophone);
  if (!newCall && isDMorGM) endRinging(serverUrl, channelId);

  const { data, error } = await joinCall(serverUrl, channelId, {
    myUserId: user.id,
    hasMicPermission: hasMicrophone,
    intl,
    ...options,
  });
  if (error) errorAlert(error.message ? error : intl.formatMessage(SEE_LOGS), intl);
  if (data && isDMorGM && hasMicrophone) unmuteMyself();
  return Boolean(data);
}

const readCurrentUser = (serverUrl: string) =>
  attemptLocally('failed to getServerDatabaseAndOperator in doJoinCall', serverUrl, async ({ database }) => ({
    user: await getCurrentUser(database),
  }));

const mayStartCall = (serverUrl: string, channelId: string, roles: string) =>
  getCallsState(serverUrl).enabled[channelId] || getCallsConfig(serverUrl).DefaultEnabled || isSystemAdmin(roles);

/** Stops the ringing on all of the user's devices. */
function endRinging(serverUrl: string, channelId: string) {
  const call = getCallsState(serverUrl).calls[channelId];
  if (!call) return;
  noteAnsweredCall(call.id);
  void dismissIncomingCall(serverUrl, channelId);
  removeIncomingCall(serverUrl, call.id, channelId);
}

interface Place {
  displayName: string;
  isDMorGM: boolean;
}

function confirmSwitch(intl: IntlShape, { newCall, left, next }: { newCall: boolean; left: Place; next: Place }) {
  const { formatMessage } = intl;
  const title = formatMessage({
    id: t('mobile.leave_and_join_title'),
    defaultMessage: 'Are you sure you want to switch to a different call?',
  });
  const names = { leaveChannelName: left.displayName, joinChannelName: next.displayName };
  const question = [left, next]
    .filter(({ isDMorGM }) => isDMorGM) // the texts write "~" before each name, but people have none
    .reduce(
      (text, { displayName }) => text.replace(`~${displayName}`, () => displayName),
      formatMessage(newCall ? SWITCH_TO_NEW : SWITCH_TO_RUNNING, names),
    );
  const cancel = formatMessage({ id: t('mobile.post.cancel'), defaultMessage: 'Cancel' });
  const join = formatMessage({ id: t('mobile.leave_and_join_confirmation'), defaultMessage: 'Leave & Join' });
  return new Promise<boolean>((answer) =>
    Alert.alert(title, question, [
      { text: cancel, style: 'cancel', onPress: () => answer(false) },
      { text: join, isPreferred: true, onPress: () => answer(true) },
    ]),
  );
}

function contactAdminAlert({ formatMessage }: IntlShape) {
  Alert.alert(
    formatMessage({ id: t('mobile.calls_request_title'), defaultMessage: 'Calls is not currently enabled' }),
    formatMessage({
      id: t('mobile.calls_request_message'),
      defaultMessage:
        'Calls are currently running in test mode and only system admins can start them. Reach out directly to your system admin for assistance',
    }),
    [{ text: formatMessage({ id: t('mobile.calls_okay'), defaultMessage: 'Okay' }) }],
  );
}

const SEE_LOGS = { id: t('mobile.calls_see_logs'), defaultMessage: 'See server logs' };
const SWITCH_TO_RUNNING = {
  id: t('mobile.leave_and_join_message'),
  defaultMessage:
    'You are already on a channel call in ~{leaveChannelName}. Do you want to leave your current call and join the call in ~{joinChannelName}?',
};
const SWITCH_TO_NEW = {
  id: t('mobile.leave_and_start_message'),
  defaultMessage:
    'You are already on a channel call in ~{leaveChannelName}. Do you want to leave your current call and start a new call in ~{joinChannelName}?',
};
