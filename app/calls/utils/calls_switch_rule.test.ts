/*
 * Checks as a table who may switch calls on or off. Each row changes some settings and lists the
 * standings that suffice, and the rows for 7.5.9 and 7.6.0 pin down where the rule changes.
 */
import { expect, test } from 'vitest';
import { canEnableDisableCalls } from './calls_switch_rule';

const NOBODY = { isSystemAdmin: false, isTeamAdmin: false, isChannelAdmin: false, isDMorGM: false };

test.each([
  ['7.6.0', {}, 'isSystemAdmin isTeamAdmin isChannelAdmin isDMorGM'],
  ['7.6.0', { DefaultEnabled: false }, 'isSystemAdmin'],
  ['7.6.0', { AllowEnableCalls: false }, ''],
  ['7.5.9', { DefaultEnabled: false }, 'isSystemAdmin isChannelAdmin isDMorGM'],
  ['7.5.9', { AllowEnableCalls: false }, 'isSystemAdmin'],
  ['7.5.9', { pluginEnabled: false }, ''],
])('on a server %s with %o, calls are switched by: %s', (version, settings, allowed) => {
  const config = { pluginEnabled: true, AllowEnableCalls: true, DefaultEnabled: true, ...settings };
  // Grants one standing at a time. "isMember" is none of the four, so it stands for a user without
  // any.
  const can = (standing: string) => canEnableDisableCalls(config, version, { ...NOBODY, [standing]: true });
  expect([...Object.keys(NOBODY), 'isMember'].filter(can).join(' ')).toBe(allowed);
});
