/**
 * The door by which actions and managers enter calls, whose code loads when it is first needed. Components enter by
 * `views.ts`.
 */
import { AppState } from '@platform/react_native/app_state';
import { Platform } from '@platform/react_native/platform';
import type { AppStateStatus } from 'react-native';
import type { GroupLabel } from '@/client/rest/metrics';
import { Calls } from '@/constants/calls';
import { Events } from '@/constants/events';
import type { WebSocketMessage } from '@/types/websocket';
import { OnDemand } from '@/utils/async/on_demand';
import { DeviceEvents } from '@/utils/device_events';
import { logError } from '@/utils/log';
import { getCurrentCall } from './state/stores';

export { isSupportedServerCalls } from './utils/config';
export { userLeftChannelErr, userRemovedFromChannelErr } from './utils/errors';

export interface CallsCode {
  /** Loads what goes on in all channels of a server. */
  loadConfigAndCalls(serverUrl: string, userId: string, groupLabel?: GroupLabel): unknown;
  loadCallForChannel(serverUrl: string, channelId: string): unknown;
  leaveCall(reason?: Error): unknown;
  endServerCalls(serverUrl: string): unknown;
  initializeVoiceTrack(): unknown;
  handleCallEvent(serverUrl: string, message: WebSocketMessage): unknown;
  callsOnAppStateChange(state: AppStateStatus): unknown;
}

type HandleCommand = typeof import('./actions/call_command').handleCallsSlashCommand;
type Work = (calls: CallsCode) => unknown;

const EVENT_PREFIX = `custom_${Calls.PluginId}_`;

let code: OnDemand<CallsCode> | undefined;
const waiting: Work[] = [];

export function registerCalls(load: (() => Promise<CallsCode>) | undefined) {
  code = load && new OnDemand('The code of calls', load);
  waiting.length = 0;
}

export const CallsManager = {
  /**
   * Tells calls when the app leaves the front, and ends a call where nobody could hang up afterwards: with its server's
   * session, and with the page. Until their code is there nothing rings and nobody talks, so this doesn't load it.
   */
  initialize() {
    DeviceEvents.addListener(Events.SERVER_LOGOUT, ({ serverUrl }) => endServerCalls(serverUrl));
    DeviceEvents.addListener(Events.SESSION_EXPIRED, endServerCalls);
    addEventListener('pagehide', leaveAnyCall);

    const report = (state: AppStateStatus) => code?.value?.callsOnAppStateChange(state);
    if (Platform.OS === 'android') {
      AppState.addEventListener('blur', () => report('inactive'));
      AppState.addEventListener('focus', () => report('active'));
    } else {
      AppState.addEventListener('change', report);
    }
  },
};

/** Runs "/call start" and its like. Tells whether the command was one of these. */
export const handleCallsSlashCommand = async (...command: Parameters<HandleCommand>) =>
  (await import('./actions/call_command')).handleCallsSlashCommand(...command);

export const loadConfigAndCalls = (serverUrl: string, userId: string, groupLabel?: GroupLabel) =>
  withCalls((calls) => calls.loadConfigAndCalls(serverUrl, userId, groupLabel));

export const loadCallForChannel = (serverUrl: string, channelId: string) =>
  withCalls((calls) => calls.loadCallForChannel(serverUrl, channelId));

/** Takes any event that nobody else handles, and passes on those of the calls plug-in. */
export function handleCallEvent(serverUrl: string, message: WebSocketMessage) {
  if (message.event.startsWith(EVENT_PREFIX)) withCalls((calls) => calls.handleCallEvent(serverUrl, message));
}

/** Leaves the call that this device is in, if it is in that channel. */
export function leaveCallIn(serverUrl: string, channelId: string, reason: Error) {
  const call = getCurrentCall();
  if (call?.serverUrl === serverUrl && call.channelId === channelId) withCalls((calls) => calls.leaveCall(reason));
}

export function leaveAnyCall() {
  code?.value?.leaveCall();
}

/** For when the microphone is allowed during a call. */
export function initializeVoiceTrack() {
  if (getCurrentCall()) withCalls((calls) => calls.initializeVoiceTrack());
}

function endServerCalls(serverUrl: string) {
  if (code?.value || waiting.length) withCalls((calls) => calls.endServerCalls(serverUrl));
}

/** All work begins in the order in which it came, also what had to wait for the code. */
function withCalls(work: Work) {
  if (!code) return;
  waiting.push(work);
  if (code.value) beginWaiting();
  else void code.load().then(beginWaiting);
}

/** Where the code couldn't be loaded the work is dropped: the next connection asks for all calls anew. */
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
