// Voice calls as the server's plug-in tells of them.

export interface ApiCallChannel {
  channel_id: string;
  /** None while nobody calls. */
  call?: ApiCall;
  /** None while nobody has decided for the channel. */
  enabled?: boolean;
}

export interface ApiCall {
  id: string;
  start_at: number;
  sessions?: ApiCallSession[] | Record<string, ApiCallSession>;
  screen_sharing_session_id?: string;
  /** The post that the call began with. */
  thread_id: string;
  owner_id: string;
  host_id: string;
  recording?: ApiCallJob;
  /** By the user's id. */
  dismissed_notification?: Record<string, boolean>;

  // Older plug-ins know one session for each user.
  users?: string[];
  /** In the order of the users. */
  states?: Pick<ApiCallSession, 'raised_hand' | 'unmuted'>[];
  screen_sharing_id?: string;
}

export interface ApiCallSession {
  session_id: string;
  user_id: string;
  unmuted: boolean;
  /** Since when; 0 while it is down. */
  raised_hand: number;
}

/** A recording or live captions. Times are 0 until they come. */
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
  /** 0: as many as want to. */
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

/** Empty while it isn't known. */
export interface ApiCallsVersion {
  version?: string;
  /** Of the service that carries the calls, where there is one. */
  vodo_version?: string;
}
