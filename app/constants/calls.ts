import { toMilliseconds } from './duration';

export const MessageBarType = {
  Microphone: 0,
  CallQuality: 1,
  NoMicrophone: 2,
} as const;

/** The ringtones. The user's choice is stored on the server with the notification settings. */
export const Ringtone = {
  Calm: 'Calm',
  Dynamic: 'Dynamic',
  Urgent: 'Urgent',
  Cheerful: 'Cheerful',
} as const;

const ring: readonly number[] = [1000, 500, 1000, 500, 1000, 500, 1000, 500, 1000];

export const Calls = {
  RefreshConfigMillis: toMilliseconds({ minutes: 20 }),

  RequiredServer: { FULL_VERSION: '6.3.0', MAJOR_VERSION: 6, MIN_VERSION: 3, PATCH_VERSION: 0 },
  /** From this version of the plugin on, events name participants by session rather than by user. */
  MultiSessionCallsVersion: { FULL_VERSION: '0.21.0', MAJOR_VERSION: 0, MIN_VERSION: 21, PATCH_VERSION: 0 },
  HostControlsCallsVersion: { FULL_VERSION: '0.27.0', MAJOR_VERSION: 0, MIN_VERSION: 27, PATCH_VERSION: 0 },

  PluginId: 'com.vorlinde.calls',

  /** Milliseconds for which a reaction shows. */
  REACTION_TIMEOUT: 10_000,
  REACTION_LIMIT: 20,
  MessageBarType,
  /** Milliseconds for which the call-quality bar stays away after the user has dismissed it. */
  CALL_QUALITY_RESET_MS: toMilliseconds({ minutes: 1 }),
  /** Milliseconds for which a caption shows. */
  CAPTION_TIMEOUT: 5000,

  JOB_TYPE_RECORDING: 'recording',
  JOB_TYPE_TRANSCRIBING: 'transcribing',
  JOB_TYPE_CAPTIONING: 'captioning',

  /** Milliseconds after which an incoming call stops ringing. */
  RING_LENGTH: 30_000,
  RINGTONE_DEFAULT: Ringtone.Calm,
  RINGTONE_VIBRATE_PATTERN: [...ring, ...ring, ...ring, ...ring, ...ring.slice(0, 5)],
} as const;
