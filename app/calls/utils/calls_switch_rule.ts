import { isMinimumServerVersion } from '@/utils/server/version';
import type { CallsConfig } from './records';

export interface Standing {
  isSystemAdmin: boolean;
  isTeamAdmin: boolean;
  isChannelAdmin: boolean;
  isDMorGM: boolean;
}

/** Whether the user may allow and forbid calls in a channel. Server version 7.6 changed what the settings mean. */
export function canEnableDisableCalls(
  config: Pick<CallsConfig, 'pluginEnabled' | 'AllowEnableCalls' | 'DefaultEnabled'>,
  serverVersion: string | undefined,
  { isSystemAdmin, isTeamAdmin, isChannelAdmin, isDMorGM }: Standing,
): boolean {
  if (!config.pluginEnabled) return false;
  const runsChannel = isChannelAdmin || isDMorGM;
  if (!isMinimumServerVersion(serverVersion, 7, 6)) return isSystemAdmin || (config.AllowEnableCalls && runsChannel);
  if (!config.AllowEnableCalls) return false;
  return isSystemAdmin || (config.DefaultEnabled && (runsChannel || isTeamAdmin));
}
