/**
 * All buttons and commands that join a call go through here: first come the questions and permissions, then the join,
 * and an alert if that fails.
 */
import { request } from '@platform/permissions/permissions';
import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { map, type Observable } from 'rxjs';
import { attemptLocally } from '@/actions/attempt';
import { noteAnsweredCall } from '@/calls/state/answered_call';
import { getChannelsWithCalls, observeChannelsWithCalls } from '@/calls/state/channels_with_calls';
import { needsRecordingAlert, spendNotice } from '@/calls/state/notices';
import {
  getCallsConfig,
  getCallsState,
  getCurrentCall,
  getCurrentCallIn,
  getGlobalCallsState,
  observeGlobalCallsState,
} from '@/calls/state/stores';
import { announceMicrophone, errorAlert, showErrorAlertOnClose } from '@/calls/utils/alerts';
import { callLostErr } from '@/calls/utils/errors';
import { type CallPlace, callKey, isAt } from '@/calls/utils/records';
import { getServerDisplayName } from '@/database/queries/app/servers';
import { getChannelById } from '@/database/queries/channel';
import { getCurrentUser } from '@/database/queries/user';
import { isRightToLeft } from '@/i18n/locale';
import { t } from '@/i18n/messages';
import { isTypeDMorGM } from '@/utils/channel/channel';
import { setApart } from '@/utils/text/direction';
import { isSystemAdmin } from '@/utils/user/user';
import { setJoining, setMicPermissionsGranted } from './current_call';
import { removeIncomingCall, ringForWaitingCalls, stopIncomingCallsRinging } from './incoming_calls';
import { explainFailedJoin, joinCall, unmuteMyself } from './join';
import { loadCallForChannel } from './load';
import { dismissIncomingCall } from './requests';

interface Wish extends CallPlace {
  title?: string;
  rootId?: string;
  /** Aborted when the user no longer wants to join, which may be while the browser asks for the microphone. */
  givenUp?: AbortSignal;
}

interface Target extends Wish {
  isDMorGM: boolean;
  /** Whether the channel has no call yet, so that joining starts one. */
  newCall: boolean;
}

/**
 * Joins the channel's call or starts one, and returns whether that worked. Asks before leaving another call. If the call
 * that one wanted to join ends first, no other is started, which would ring for people who have just hung up.
 */
export async function leaveAndJoinWithAlert(intl: IntlShape, wish: Wish): Promise<boolean> {
  const { serverUrl, channelId } = wish;
  const newCall = !getChannelsWithCalls(serverUrl)[channelId];
  const next = await readChannel(serverUrl, channelId);
  if (getCurrentCallIn(wish)) return true;
  const current = getCurrentCall();
  const left = current && (await readChannel(current.serverUrl, current.channelId));
  if (next.error || left?.error) return false;
  if (left && !(await confirmSwitch(intl, { newCall, left, next }))) return false;
  const target = { ...wish, isDMorGM: next.isDMorGM, newCall };
  return newCall ? doJoinCall(intl, target) : joinWhileItRuns(intl, target);
}

async function joinWhileItRuns(intl: IntlShape, { givenUp, ...target }: Target) {
  const { serverUrl, channelId } = target;
  const runs = observeChannelsWithCalls(serverUrl).pipe(map((withCalls) => Boolean(withCalls[channelId])));
  const hasJoined = await joinWhile(runs, (signal) => doJoinCall(intl, { ...target, givenUp: signal }), givenUp);
  const hasEnded = !getChannelsWithCalls(serverUrl)[channelId];
  const isSignedIn = getCallsState(serverUrl).myUserId !== ''; // logging out ends the join too
  if (hasEnded && !givenUp?.aborted && isSignedIn) showErrorAlertOnClose(callLostErr, intl);
  return hasJoined;
}

/**
 * Gives the join up once `isWanted` emits false or `givenUp` is aborted. Then returns at once, though the server or the
 * browser may still owe `join` an answer.
 */
async function joinWhile<Result>(
  isWanted: Observable<boolean>,
  join: (givenUp: AbortSignal) => Promise<Result>,
  givenUp?: AbortSignal,
): Promise<Result | false> {
  const unwanted = new AbortController();
  const watch = isWanted.subscribe((wanted) => {
    if (!wanted) unwanted.abort();
  });
  const signal = AbortSignal.any(givenUp ? [givenUp, unwanted.signal] : [unwanted.signal]);
  const end = new Promise<false>((resolve) => signal.addEventListener('abort', () => resolve(false)));
  return Promise.race([join(signal), end]).finally(() => watch.unsubscribe());
}

/**
 * Joins a call from its post or its banner. Meanwhile `joining` is its place, so both show "Joining..." and further
 * presses do nothing. The join is given up as soon as that changes. Whoever has called meanwhile rings afterwards, unless
 * it has worked.
 */
export async function joinOfferedCall(intl: IntlShape, place: CallPlace): Promise<void> {
  const isJoining = () => isAt(getGlobalCallsState().joining, place);
  if (isJoining()) return;
  setJoining(place);
  const isWanted = observeGlobalCallsState().pipe(map(isJoining));
  try {
    await joinWhile(isWanted, (givenUp) => joinIfItRuns(intl, { ...place, givenUp }));
  } finally {
    if (isJoining()) setJoining(null);
    ringForWaitingCalls();
  }
}

export const giveUpOfferedCall = () => setJoining(null);

/** The post of a call offers it before the app knows which calls run, and when the call has ended unheard. */
async function joinIfItRuns(intl: IntlShape, wish: CallPlace & { givenUp: AbortSignal }) {
  const { serverUrl, channelId, givenUp } = wish;
  if (!getChannelsWithCalls(serverUrl)[channelId]) {
    const answer = await loadCallForChannel(serverUrl, channelId);
    if (givenUp.aborted) return;
    if (answer.error) return errorAlert(explainFailedJoin(answer.error), intl);
    if (!answer.data?.call) return showErrorAlertOnClose(callLostErr, intl);
  }
  await leaveAndJoinWithAlert(intl, wish);
}

const readChannel = (serverUrl: string, channelId: string) =>
  attemptLocally('failed to getServerDatabase in leaveAndJoinWithAlert', serverUrl, async ({ database }) => {
    const channel = await getChannelById(database, channelId);
    return { serverUrl, displayName: channel?.displayName ?? '', isDMorGM: isTypeDMorGM(channel?.type) };
  });

async function doJoinCall(intl: IntlShape, { serverUrl, channelId, isDMorGM, newCall, ...options }: Target) {
  const place = { serverUrl, channelId };
  const { user } = await readCurrentUser(serverUrl);
  if (!user) return false;
  if (newCall && !mayStartCall(place, user.roles)) {
    contactAdminAlert(intl);
    return false;
  }

  stopIncomingCallsRinging(); // now, since the browser may ask for the microphone first
  needsRecordingAlert();
  spendNotice('willBePosted');
  const hasMicrophone = await hasMicrophonePermission();
  if (options.givenUp?.aborted) return false;
  setMicPermissionsGranted(hasMicrophone);
  if (!newCall && isDMorGM) endRinging(place);

  const { data, error } = await joinCall(place, {
    myUserId: user.id,
    hasMicPermission: hasMicrophone,
    intl,
    ...options,
  });
  if (error) errorAlert(error.message ? error : intl.formatMessage(SEE_LOGS), intl);
  if (!data) return false;
  const isHeard = isDMorGM && hasMicrophone;
  if (isHeard) unmuteMyself();
  announceMicrophone(intl, { isMuted: !isHeard });
  return true;
}

/** Whether the app may use the microphone. Asks people who haven't decided. */
export const hasMicrophonePermission = async (): Promise<boolean> => (await request('microphone')) === 'granted';

const readCurrentUser = (serverUrl: string) =>
  attemptLocally('failed to getServerDatabaseAndOperator in doJoinCall', serverUrl, async ({ database }) => ({
    user: await getCurrentUser(database),
  }));

const mayStartCall = ({ serverUrl, channelId }: CallPlace, roles: string) =>
  getCallsState(serverUrl).enabled[channelId] || getCallsConfig(serverUrl).DefaultEnabled || isSystemAdmin(roles);

/** Stops the ringing on all of the user's devices. */
function endRinging(place: CallPlace) {
  const { serverUrl, channelId } = place;
  const call = getCallsState(serverUrl).calls[channelId];
  if (!call) return;
  noteAnsweredCall(callKey(serverUrl, call.id));
  void dismissIncomingCall(serverUrl, channelId);
  removeIncomingCall(place);
}

interface Channel {
  serverUrl: string;
  displayName: string;
  isDMorGM: boolean;
}

async function confirmSwitch(
  { formatMessage, locale }: IntlShape,
  { newCall, ...channels }: { newCall: boolean; left: Channel; next: Channel },
) {
  const [left, next] = await tellApart(channels.left, channels.next);
  const title = formatMessage({
    id: t('mobile.leave_and_join_title'),
    defaultMessage: 'Are you sure you want to switch to a different call?',
  });
  const names = { leaveChannelName: left.displayName, joinChannelName: next.displayName };
  const question = [left, next]
    .filter(({ isDMorGM }) => isDMorGM) // the texts write "~" before each name, but people have none
    .reduce(
      (text, { displayName }) => {
        const shown = setApart(displayName, { inRightToLeft: isRightToLeft(locale) });
        return text.replace(`~${shown}`, () => shown);
      },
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

/** Channels of different servers often have the same name. */
const tellApart = async (left: Channel, next: Channel): Promise<[Channel, Channel]> =>
  left.serverUrl === next.serverUrl ? [left, next] : Promise.all([withServerName(left), withServerName(next)]);

const withServerName = async (channel: Channel) => ({
  ...channel,
  displayName: `${channel.displayName} (${await getServerDisplayName(channel.serverUrl)})`,
});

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
