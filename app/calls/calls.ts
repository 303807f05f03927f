/** Actions and managers use calls through this file, which loads their code on first use. Components use `views.ts`. */
import { askBeforeLeaving } from '@platform/device/leaving';
import { readNote, removeNote, writeNote } from '@platform/files/notes';
import { Navigation, navigationView } from '@platform/navigation/navigation';
import { AppState } from '@platform/react_native/app_state';
import { Platform } from '@platform/react_native/platform';
import type { AppStateStatus } from 'react-native';
import { distinctUntilChanged, map, type Observable } from 'rxjs';
import type { GroupLabel } from '@/client/rest/metrics';
import { Screens } from '@/constants';
import { Calls } from '@/constants/calls';
import { toMilliseconds } from '@/constants/duration';
import { Events } from '@/constants/events';
import { holdFiles } from '@/database/engine/windows';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissBottomSheet, popTopScreen } from '@/navigation/navigation';
import type { WebsocketEventMessage } from '@/types/websocket';
import { OnDemand } from '@/utils/async/on_demand';
import { DeviceEvents } from '@/utils/device_events';
import { logError } from '@/utils/log';
import { getCurrentCall, getCurrentCallIn, observeCurrentCall, observeIncomingCalls } from './state/stores';
import type { CallPlace } from './utils/records';

export { isSupportedServerCalls } from './utils/config';
export { userLeftChannelErr, userRemovedFromChannelErr } from './utils/errors';

export interface CallsCode {
  /** Loads the calls in all channels of a server. */
  loadConfigAndCalls(serverUrl: string, userId: string, groupLabel?: GroupLabel): unknown;
  loadCallForChannel(serverUrl: string, channelId: string): unknown;
  leaveCall(reason?: Error): unknown;
  muteMyself(): unknown;
  endServerCalls(serverUrl: string): unknown;
  initializeVoiceTrack(): unknown;
  handleCallEvent(serverUrl: string, message: WebsocketEventMessage): unknown;
  callsOnAppStateChange(state: AppStateStatus): unknown;
  hasJustEnded(place: CallPlace): boolean;
}

type HandleCommand = typeof import('./actions/call_command').handleCallsSlashCommand;
type Work = (calls: CallsCode) => unknown;

const ENDED_WITH_PAGE = 'call-ended-with-page';
/** Later, people know that their call has ended. */
const NEWS_MS = toMilliseconds({ minutes: 10 });
const EVENT_PREFIX = `custom_${Calls.PluginId}_`;

let code: OnDemand<CallsCode> | undefined;
const waiting: Work[] = [];

export function registerCalls(load: (() => Promise<CallsCode>) | undefined) {
  code = load && new OnDemand('The code of calls', load);
  waiting.length = 0;
}

export const CallsManager = {
  /**
   * Reports to the calls code when the app leaves the foreground. Also ends the call when its server's session ends or
   * the app or its page is closed, since nobody could hang up afterwards, and mutes the user while the app or the call's
   * server is locked, since nobody could do so then. Never loads the calls code: before it is loaded there is no call.
   */
  initialize() {
    DeviceEvents.addListener(Events.SERVER_LOGOUT, ({ serverUrl }) => endServerCalls(serverUrl));
    DeviceEvents.addListener(Events.SESSION_EXPIRED, endServerCalls);
    askBeforeLeaving(() => getCurrentCall() !== null);
    let letGo: (() => void) | undefined;
    observeCurrentCall()
      .pipe(map(Boolean), distinctUntilChanged())
      .subscribe((isInCall) => {
        letGo?.();
        letGo = isInCall ? holdFiles() : undefined;
      });
    addEventListener('pagehide', leaveCallWithPage);
    let isBare = false;
    const followLocks = () => {
      if (navigationView.display().exited) return leaveCallWithPage();
      const isHeld = Navigation.isHeld();
      const isLocked = SecurityManagerSingleton.awaitsUnlock(getCallServer() ?? '');
      if (isHeld || isLocked) code?.value?.muteMyself();
      const wasBare = isBare;
      isBare = isLocked && !isHeld;
      if (isBare && !wasBare) closeCallScreen();
    };
    navigationView.watch(followLocks);
    SecurityManagerSingleton.watch(followLocks);
    const report = (state: AppStateStatus) => code?.value?.callsOnAppStateChange(state);
    if (Platform.OS === 'android') {
      AppState.addEventListener('blur', () => report('inactive'));
      AppState.addEventListener('focus', () => report('active'));
    } else {
      AppState.addEventListener('change', report);
    }
  },
};

/** Runs "/call start" and similar commands, and returns whether the command was one of them. */
export const handleCallsSlashCommand = async (...command: Parameters<HandleCommand>) =>
  (await import('./actions/call_command')).handleCallsSlashCommand(...command);

export const loadConfigAndCalls = (serverUrl: string, userId: string, groupLabel?: GroupLabel) =>
  withCalls((calls) => calls.loadConfigAndCalls(serverUrl, userId, groupLabel));

export const loadCallForChannel = (serverUrl: string, channelId: string) =>
  withCalls((calls) => calls.loadCallForChannel(serverUrl, channelId));

/** Gets every websocket event without a handler of its own, and handles those of the calls plugin. */
export function handleCallEvent(serverUrl: string, message: WebsocketEventMessage) {
  if (message.event.startsWith(EVENT_PREFIX)) withCalls((calls) => calls.handleCallEvent(serverUrl, message));
}

export const isInCall = () => Boolean(getCurrentCall());

/** Leaves the current call if it is in this channel. Gives whether it was: an alert then tells the reason. */
export function leaveCallIn(serverUrl: string, channelId: string, reason: Error): boolean {
  const isThere = Boolean(getCurrentCallIn({ serverUrl, channelId }));
  if (isThere) withCalls((calls) => calls.leaveCall(reason));
  return isThere;
}

/** Whether this device is in the channel's call, or lost it a moment ago: why it ended may be heard later. */
export const wasInCall = (place: CallPlace): boolean =>
  getCurrentCallIn(place) !== undefined || code?.value?.hasJustEnded(place) === true;

/** The server of the call that this device is in. */
export const getCallServer = (): string | undefined => getCurrentCall()?.serverUrl;

/** Whether this device is in a call. It isn't yet while it joins. */
export const observeIsInCall = (): Observable<boolean> =>
  observeCurrentCall().pipe(
    map((call) => Boolean(call?.connected)),
    distinctUntilChanged(),
  );

/** Whether somebody calls the user now, on any server. */
export const observeIsCalled = (): Observable<boolean> =>
  observeIncomingCalls().pipe(
    map(({ incomingCalls }) => incomingCalls.length > 0),
    distinctUntilChanged(),
  );

export function leaveAnyCall() {
  code?.value?.leaveCall();
}

/**
 * For when the app closes, or the browser leaves the page, as it does for a share. Whichever page comes next says so.
 */
export function leaveCallWithPage() {
  if (getCurrentCall()) writeNote(ENDED_WITH_PAGE, String(Date.now()));
  leaveAnyCall();
}

/** Whether `leaveCallWithPage` has just ended a call. True only once. */
export function hasCallEndedWithPage(): boolean {
  const endedAt = Number(readNote(ENDED_WITH_PAGE));
  removeNote(ENDED_WITH_PAGE);
  return Date.now() - endedAt < NEWS_MS;
}

/** Opens the microphone after the user has granted the permission during a call. */
export function initializeVoiceTrack() {
  if (getCurrentCall()) withCalls((calls) => calls.initializeVoiceTrack());
}

/**
 * After a long absence somebody else may hold the device. If the active server has no lock, nothing covers the call of one
 * that has: its screen then closes, and the bar asks for the lock.
 */
function closeCallScreen() {
  void dismissBottomSheet();
  void popTopScreen(Screens.CALL);
}

function endServerCalls(serverUrl: string) {
  if (code?.value || waiting.length) withCalls((calls) => calls.endServerCalls(serverUrl));
}

/** Runs `work` with the calls code, after loading it if necessary. All work starts in the order in which it came. */
function withCalls(work: Work) {
  if (!code) return;
  waiting.push(work);
  if (code.value) beginWaiting();
  else void code.load().then(beginWaiting);
}

/** If the code couldn't be loaded, the work is dropped: the next connection to the server loads all calls again. */
function beginWaiting() {
  const calls = code?.value;
  for (const work of waiting.splice(0)) if (calls) void begin(work, calls);
}

async function begin(work: Work, calls: CallsCode) {
  try {
    await work(calls);
  } catch (error) {
    logError('calls: error', error);
  }
}
