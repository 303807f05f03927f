/** Whether a server's version ("9.4.0-rc1") is at least major.minor.patch. A part that isn't a number is skipped. */
export function isMinimumServerVersion(version: string | null | undefined, ...minimum: number[]) {
  if (!version || typeof version !== 'string') return false;
  const [majorPart = '', minorPart, patchPart] = version.split('.');
  const parts = [majorPart, minorPart || '0', patchPart || '0'].map((part) => Number.parseInt(part, 10));
  const [major = 0, minor = 0, patch = 0] = minimum;
  for (const [index, needed] of [major, minor, patch].entries()) {
    const part = parts[index] ?? Number.NaN;
    if (part > needed) return true;
    if (part < needed) return false;
  }
  return true;
}

/** "9.11.0.1.2" becomes "9.11.0", "10" becomes "10.0.0". */
export function semverFromServerVersion(version: unknown) {
  if (!version || typeof version !== 'string') return undefined;
  const [major = '', minor, patch] = version.split('.');
  return [major, minor || '0', patch || '0'].map((part) => Number.parseInt(part, 10)).join('.');
}
