import { compare, validateStrict } from 'compare-versions';
import type { CallsVersion } from './records';

/** Whether the server lets only one side negotiate at a time, by a lock on the data channel. */
export const hasDCSignalingLockSupport = ({ version, vodo_version }: CallsVersion): boolean =>
  isVersionAtLeast(version, '1.7.0') && (!vodo_version || isVersionAtLeast(vodo_version, '1.1.0'));

/** By the rules of semantic versions. A development build is newer than any, a malformed version older. */
export function isVersionAtLeast(version: string | undefined, required: string): boolean {
  if (typeof version !== 'string') return false;
  return isDevBuild(version) || (validateStrict(version) && compare(version, required, '>='));
}

export const isDevBuild = (version = ''): boolean => version === 'master' || version.startsWith('dev');
