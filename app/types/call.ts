// Voice calls, as the server's calls plug-in describes them.

export interface ApiCallChannel {
  channel_id: string;
  /** Absent while there is no call in the channel. */
  call?: ApiCall;
  /** Absent while nobody has switched calls on or off for the channel. */
  enabled?: boolean;
}

export interface ApiCall {
  id: string;
  start_at: number;
  sessions?: ApiCallSession[] | Record<string, ApiCallSession>;
  screen_sharing_session_id?: string;
  /** The post that announced the call. */
  thread_id: string;
  owner_id: string;
  host_id: string;
  recording?: ApiCallJob;
  live_captions?: ApiCallJob;
  /** Who has dismissed the notification of the call, by user id. */
  dismissed_notification?: Record<string, boolean>;

  // Older plug-ins describe one session for each user, in the fields below.
  users?: string[];
  /** The state of each of `users`, in the same order. */
  states?: Pick<ApiCallSession, 'raised_hand' | 'unmuted'>[];
  screen_sharing_id?: string;
}

export interface ApiCallSession {
  session_id: string;
  user_id: string;
  unmuted: boolean;
  /** When the hand was raised; 0 while it is down. */
  raised_hand: number;
}

/** A recording or live captions. A time is 0 until it has come. */
export interface ApiCallJob {
  type?: string;
  init_at: number;
  start_at: number;
  end_at: number;
  err?: string;
}

export interface ApiCallsConfig {
  ICEServers?: string[];
  ICEServersConfigs?: ApiIceServer[];
  AllowEnableCalls?: boolean;
  DefaultEnabled?: boolean;
  NeedsTURNCredentials?: boolean;
  /** How many people a call may have; 0 for no limit. */
  MaxCallParticipants?: number;
  EnableRecordings?: boolean;
  MaxRecordingDuration?: number;
  AllowScreenSharing?: boolean;
  EnableSimulcast?: boolean;
  EnableRinging?: boolean;
  EnableTranscriptions?: boolean;
  EnableLiveCaptions?: boolean;
  HostControlsAllowed?: boolean;
  EnableAV1?: boolean;
  TranscribeAPI?: string;
  GroupCallsAllowed?: boolean;
  EnableDCSignaling?: boolean;
}

export interface ApiIceServer {
  urls: string[];
  username?: string;
  credential?: string;
}

/** Without `version` while the plug-in's version isn't known. */
export interface ApiCallsVersion {
  version?: string;
  /** The version of the service that carries the calls, on servers that have one. */
  vodo_version?: string;
}
