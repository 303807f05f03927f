/** What the stores of calls hold. A record in a store is never changed: whoever writes sets a new one. */
import type { UserModel } from '@/database/models/user';
import type { ApiCallJob, ApiCallsConfig, ApiCallsVersion } from '@/types/call';

type ValueOf<Group> = Group[keyof Group];

/** The calls of one server. */
export interface CallsState {
  /** Empty until the server's calls are loaded. */
  myUserId: string;
  /** By channel id. */
  calls: Readonly<Record<string, Call>>;
  /** By channel id. A channel for which nobody has decided has no entry. */
  enabled: Readonly<Record<string, boolean>>;
}

export interface Call {
  id: string;
  sessions: CallSessions;
  channelId: string;
  startTime: number;
  /** The session that shares its screen, or "". */
  screenOn: string;
  /** The post that the call began with. */
  threadId: string;
  ownerId: string;
  hostId: string;
  /** Who has declined the call, by user id. */
  dismissed: Readonly<Record<string, boolean>>;
  recState?: CallJobState;
  capState?: CallJobState;
}

/** By session id. A user has one session for each device that is in the call. */
export type CallSessions = Readonly<Record<string, CallSession>>;

export interface CallSession {
  userId: string;
  sessionId: string;
  muted: boolean;
  /** Since when; 0 while it is down. */
  raisedHand: number;
  /** In the current call only, while it shows. */
  reaction?: CallReaction;
  /** Only in what `fillUserModels` gives, never in a store. */
  userModel?: UserModel;
}

export type CallJobState = ApiCallJob;

/** The call that this device is in. */
export interface CurrentCall extends Call {
  /** The server has told of this device's session. */
  connected: boolean;
  serverUrl: string;
  myUserId: string;
  mySessionId: string;
  /** This device lets its microphone's sound out. */
  isHeard: boolean;
  screenShareURL: string;
  speakerphoneOn: boolean;
  audioDeviceInfo: AudioDeviceInfo;
  /** Who speaks, by session id. */
  voiceOn: Readonly<Record<string, true>>;
  micPermissionsErrorDismissed: boolean;
  /** The newest first. */
  reactionStream: readonly ReactionStreamEmoji[];
  callQualityAlert: boolean;
  /** When the bar about poor quality was last closed. */
  callQualityAlertDismissed: number;
  /** By session id, in the order in which they began to speak. */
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
  /** The channel whose call is being joined from its post or its banner. */
  joiningChannelId: string | null;
}

export interface IncomingCalls {
  /** Of all servers, the oldest first. */
  incomingCalls: readonly IncomingCall[];
  callIdHasRung: Readonly<Record<string, true>>;
  currentRingingCallId?: string;
}

export interface IncomingCall {
  serverUrl: string;
  myUserId: string;
  callID: string;
  callerID: string;
  callerModel?: UserModel;
  channelID: string;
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

export const DefaultGlobalCallsState: GlobalCallsState = { micPermissionsGranted: false, joiningChannelId: null };

export const DefaultIncomingCalls: IncomingCalls = { incomingCalls: [], callIdHasRung: {} };
