/*
 * Answers yes-or-no questions about a server's calls settings and versions, and turns the
 * plug-in's ICE settings into a single list of entries. Both version checks go through
 * `isAtLeast`, which spreads a required version from the constants into three numbers.
 */
import { Calls } from '@/constants/calls';
import type { ApiCallsConfig, ApiIceServer } from '@/types/call';
import { isMinimumServerVersion } from '@/utils/server/version';
import type { CallsConfig, CallsVersion } from './records';

export const areGroupCallsAllowed = (config: CallsConfig): boolean => Boolean(config.GroupCallsAllowed);

export const isHostControlsAllowed = (config: CallsConfig): boolean => Boolean(config.HostControlsAllowed);

export const isMultiSessionSupported = ({ version }: CallsVersion): boolean =>
  isAtLeast(version, Calls.MultiSessionCallsVersion);

export const isSupportedServerCalls = (serverVersion?: string): boolean =>
  isAtLeast(serverVersion, Calls.RequiredServer);

/** Returns the ICE servers. Older plugins only send their addresses. */
export function getICEServersConfigs({ ICEServersConfigs, ICEServers }: ApiCallsConfig): ApiIceServer[] {
  // `?.length` treats an empty list like a missing one, so `[]` here still lets the bare addresses
  // through.
  if (ICEServersConfigs?.length) return ICEServersConfigs;
  return ICEServers?.length ? [{ urls: ICEServers }] : [];
}

type Minimum = Record<'MAJOR_VERSION' | 'MIN_VERSION' | 'PATCH_VERSION', number>;

/**
 * The functions above may name this constant early because they read it only when called, after
 * the module has loaded.
 */
const isAtLeast = (version: string | undefined, required: Minimum) =>
  isMinimumServerVersion(version, required.MAJOR_VERSION, required.MIN_VERSION, required.PATCH_VERSION);
