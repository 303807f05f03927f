import { compare, validateStrict } from 'compare-versions';
import type { CallsVersion } from './records';

/** Whether the server has a lock on the data channel, so that only one side negotiates at a time. */
export const hasDCSignalingLockSupport = ({ version, vodo_version }: CallsVersion): boolean =>
  isVersionAtLeast(version, '1.7.0') && (!vodo_version || isVersionAtLeast(vodo_version, '1.1.0'));

/** Compares semantic versions. Development builds count as newer than any version, malformed versions as older. */
export function isVersionAtLeast(version: string | undefined, required: string): boolean {
  if (typeof version !== 'string') return false;
  return isDevBuild(version) || (validateStrict(version) && compare(version, required, '>='));
}

export const isDevBuild = (version = ''): boolean => version === 'master' || version.startsWith('dev');
