/*
 * Holds the settings of the calls plug-in: their defaults, and a way to change them in place. A
 * set of changes may also name things that aren't settings of calls; these are handed back to the
 * caller.
 */
import type { Fields } from '@server/http/fields';
import type { ApiCallsConfig, ApiCallsVersion } from '@/types/call';

interface CallSettings extends Required<ApiCallsConfig> {
  pluginEnabled: boolean;
  version: ApiCallsVersion;
  sku_short_name: string;
}

/**
 * A function, so that each caller gets an object and arrays of its own, and changes to one set of
 * settings don't reach another.
 */
export const defaultCallSettings = (): CallSettings => ({
  pluginEnabled: true,
  version: { version: '1.7.0' },
  sku_short_name: '',
  AllowEnableCalls: true,
  AllowScreenSharing: true,
  DefaultEnabled: true,
  EnableAV1: false,
  EnableDCSignaling: true,
  EnableLiveCaptions: false,
  EnableRecordings: true,
  EnableRinging: true,
  EnableSimulcast: false,
  EnableTranscriptions: false,
  GroupCallsAllowed: true,
  HostControlsAllowed: true,
  ICEServers: [],
  ICEServersConfigs: [],
  MaxCallParticipants: 0,
  MaxRecordingDuration: 60,
  NeedsTURNCredentials: false,
  TranscribeAPI: '',
});

/** Changes the plug-in's settings, which clients read when they next connect. Gives back the other changes. */
export function changeCallSettings(settings: CallSettings, changes: Fields) {
  // The names present in the settings decide. From { EnableAV1: true, other: 1 } the settings take
  // the first, and { other: 1 } is returned.
  const isOwn = (name: string): name is keyof CallSettings => Object.hasOwn(settings, name);
  changes.patch(settings, Object.keys(changes.all).filter(isOwn));
  return Object.fromEntries(Object.entries(changes.all).filter(([name]) => !isOwn(name)));
}
