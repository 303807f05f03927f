/*
 * Checks how versions compare. In "x.7.0" the unreadable first part is skipped, and 7 against 0
 * decides. Missing versions always fail.
 */
import { expect, test } from 'vitest';
import { isMinimumServerVersion } from './version';

test.each([
  ['7.6', [7, 6, 0], true],
  ['7.5.99', [7, 6], false],
  ['10.1.0', [9, 4, 0], true],
  ['9.4.0-rc1', [9, 4, 1], false],
  ['9.4.2.9.4.0', [9, 4, 2], true],
  ['x.7.0', [9], true],
  ['', [], false],
  [undefined, [], false],
])('version %s is at least %s: %s', (version, minimum, expected) =>
  expect(isMinimumServerVersion(version, ...minimum)).toBe(expected),
);
