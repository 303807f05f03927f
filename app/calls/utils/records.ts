/** The records in the stores of calls. Never change a record that is in a store: set a new one. */
import type { UserModel } from '@/database/models/user';
import type { ApiCallJob, ApiCallsConfig, ApiCallsVersion } from '@/types/call';

type ValueOf<Group> = Group[keyof Group];

/** Where a call is. A channel's id doesn't say that alone: another server may use the same one. */
export interface CallPlace {
  serverUrl: string;
  channelId: string;
}

export const isAt = (call: CallPlace | null | undefined, { serverUrl, channelId }: CallPlace): boolean =>
  call?.serverUrl === serverUrl && call.channelId === channelId;

/** Names one call among those of all servers, of which two may use the same id. */
export type CallKey = `${string} ${string}`;

export const callKey = (serverUrl: string, callId: string): CallKey => `${serverUrl} ${callId}`;

/** The calls of one server. */
export interface CallsState {
  /** Empty until the server's calls are loaded. */
  myUserId: string;
  /** The keys are channel ids. */
  calls: Readonly<Record<string, Call>>;
  /** Whether calls are allowed, by channel id. A channel without an entry follows the server's default. */
  enabled: Readonly<Record<string, boolean>>;
}

export interface Call {
  id: string;
  sessions: CallSessions;
  channelId: string;
  startTime: number;
  /** The id of the session that shares its screen, or "". */
  screenOn: string;
  /** The id of the post with which the call began. */
  threadId: string;
  ownerId: string;
  hostId: string;
  /** The ids of users who have declined the call. */
  dismissed: Readonly<Record<string, boolean>>;
  recState?: CallJobState;
  capState?: CallJobState;
}

/** The sessions by their ids. A user has one session for each device that is in the call. */
export type CallSessions = Readonly<Record<string, CallSession>>;

export interface CallSession {
  userId: string;
  sessionId: string;
  muted: boolean;
  /** The time at which the hand was raised, or 0. */
  raisedHand: number;
  /** Only set in the current call, and only while the reaction is shown. */
  reaction?: CallReaction;
  /** Set by `fillUserModels`, never in a store. */
  userModel?: UserModel;
}

export type CallJobState = ApiCallJob;

/** The call that this device is in. */
export interface CurrentCall extends Call, CallPlace {
  /** Whether the server has named this device's session. */
  connected: boolean;
  myUserId: string;
  mySessionId: string;
  /** Whether this device sends the sound of its microphone. */
  isHeard: boolean;
  screenShareURL: string;
  speakerphoneOn: boolean;
  audioDeviceInfo: AudioDeviceInfo;
  /** The ids of the sessions that speak. */
  voiceOn: Readonly<Record<string, true>>;
  micPermissionsErrorDismissed: boolean;
  /** Newest first. */
  reactionStream: readonly ReactionStreamEmoji[];
  callQualityAlert: boolean;
  /** The time at which the user last closed the bar about poor quality. */
  callQualityAlertDismissed: number;
  /** The captions by session id, in the order in which people began to speak. */
  captions: Readonly<Record<string, LiveCaption>>;
}

export interface CallReaction {
  user_id: string;
  session_id: string;
  emoji: { name: string; literal?: string };
  timestamp: number;
}

export interface ReactionStreamEmoji {
  name: string;
  literal?: string;
  count: number;
  latestTimestamp: number;
}

export interface LiveCaption {
  captionId: string;
  sessionId: string;
  userId: string;
  text: string;
}

export const AudioDevice = {
  Earpiece: 'EARPIECE',
  Speakerphone: 'SPEAKER_PHONE',
  Bluetooth: 'BLUETOOTH',
  WiredHeadset: 'WIRED_HEADSET',
  None: 'NONE',
} as const;
export type AudioDevice = ValueOf<typeof AudioDevice>;

export interface AudioDeviceInfo {
  availableAudioDeviceList: readonly AudioDevice[];
  selectedAudioDevice: AudioDevice;
}

export const ChannelType = { DM: 0, GM: 1 } as const;
export type ChannelType = ValueOf<typeof ChannelType>;

export const EndCallReturn = { Cancel: 0, LeaveCall: 1, EndCall: 2 } as const;
export type EndCallReturn = ValueOf<typeof EndCallReturn>;

export const TranscribeAPI = { WhisperCPP: 'whisper.cpp', AzureAI: 'azure' } as const;

export type CallsVersion = ApiCallsVersion;

export interface CallsConfig extends Required<ApiCallsConfig> {
  pluginEnabled: boolean;
  version: CallsVersion;
  last_retrieved_at: number;
}

export interface GlobalCallsState {
  micPermissionsGranted: boolean;
  /** The call that the user is joining from its post or its banner. */
  joining: CallPlace | null;
}

export interface IncomingCalls {
  /** The incoming calls of all servers, oldest first. */
  incomingCalls: readonly IncomingCall[];
  callIdHasRung: Readonly<Record<CallKey, true>>;
  currentRingingCallId?: CallKey;
}

export interface IncomingCall extends CallPlace {
  myUserId: string;
  callID: string;
  callerID: string;
  callerModel?: UserModel;
  startAt: number;
  type: ChannelType;
}

export const DefaultCallsState: CallsState = { myUserId: '', calls: {}, enabled: {} };

export const DefaultCall: Call = {
  id: '',
  sessions: {},
  channelId: '',
  startTime: 0,
  screenOn: '',
  threadId: '',
  ownerId: '',
  hostId: '',
  dismissed: {},
};

export const DefaultCurrentCall: CurrentCall = {
  ...DefaultCall,
  connected: false,
  serverUrl: '',
  myUserId: '',
  mySessionId: '',
  isHeard: false,
  screenShareURL: '',
  speakerphoneOn: false,
  audioDeviceInfo: { availableAudioDeviceList: [], selectedAudioDevice: AudioDevice.None },
  voiceOn: {},
  micPermissionsErrorDismissed: false,
  reactionStream: [],
  callQualityAlert: false,
  callQualityAlertDismissed: 0,
  captions: {},
};

export const DefaultCallsConfig: CallsConfig = {
  pluginEnabled: false,
  version: {},
  last_retrieved_at: 0,
  ICEServers: [],
  ICEServersConfigs: [],
  AllowEnableCalls: false,
  DefaultEnabled: false,
  NeedsTURNCredentials: false,
  MaxCallParticipants: 0,
  EnableRecordings: false,
  MaxRecordingDuration: 60,
  AllowScreenSharing: true,
  EnableSimulcast: false,
  EnableRinging: false,
  EnableTranscriptions: false,
  EnableLiveCaptions: false,
  HostControlsAllowed: false,
  EnableAV1: false,
  TranscribeAPI: TranscribeAPI.WhisperCPP,
  GroupCallsAllowed: true,
  EnableDCSignaling: false,
};

export const DefaultGlobalCallsState: GlobalCallsState = { micPermissionsGranted: false, joining: null };

export const DefaultIncomingCalls: IncomingCalls = { incomingCalls: [], callIdHasRung: {} };
