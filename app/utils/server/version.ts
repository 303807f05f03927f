/** Whether a server's version ("9.4.0-rc1") is at least major.minor.patch. A part that isn't a number is skipped. */
export function isMinimumServerVersion(version: string | null | undefined, major = 0, minor = 0, patch = 0) {
  if (!version || typeof version !== 'string') return false;
  const [majorPart = '', minorPart, patchPart] = version.split('.');
  const parts = [majorPart, minorPart || '0', patchPart || '0'].map((part) => Number.parseInt(part, 10));
  for (const [index, minimum] of [major, minor, patch].entries()) {
    const part = parts[index] ?? Number.NaN;
    if (part > minimum) return true;
    if (part < minimum) return false;
  }
  return true;
}

/** "9.11.0.1.2" becomes "9.11.0", "10" becomes "10.0.0". */
export function semverFromServerVersion(version: unknown) {
  if (!version || typeof version !== 'string') return undefined;
  const [major = '', minor, patch] = version.split('.');
  return [major, minor || '0', patch || '0'].map((part) => Number.parseInt(part, 10)).join('.');
}
