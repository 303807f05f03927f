/** Which app this is, and what it runs on. */
export const displayName = 'Tavelune';

const SYSTEMS: [RegExp, string][] = [
  [/Android(?: ([\d.]+))?/, 'Android'],
  [/(?:iPhone|iPad).*? OS ([\d_]+)/, 'iOS'],
  [/Windows NT ([\d.]+)/, 'Windows'],
  [/Mac OS X ([\d_.]+)/, 'macOS'],
  [/CrOS \S+ ([\d.]+)/, 'ChromeOS'],
  [/Linux/, 'Linux'],
];

export const { systemName, systemVersion, model } = describeDevice(globalThis.navigator?.userAgent ?? '');

/**
 * Reads the system and the model from the user agent. Few browsers name the model, so for the others their own name
 * stands in.
 */
export function describeDevice(userAgent: string) {
  const [pattern, name = 'unknown'] = SYSTEMS.find(([system]) => system.test(userAgent)) ?? [];
  return {
    systemName: name,
    systemVersion: pattern?.exec(userAgent)?.[1]?.replaceAll('_', '.') ?? 'unknown',
    model: phoneModel(userAgent) ?? browserName(userAgent) ?? 'unknown',
  };
}

function phoneModel(userAgent: string) {
  const [, apple, android] = /\((iPhone|iPad);|Android [\d.]+; ([^;)]+)/.exec(userAgent) ?? [];
  return apple ?? (android === 'K' ? undefined : android); // Chrome writes "K" for every phone
}

function browserName(userAgent: string) {
  const [, name, major] = /(Edg|Firefox)\/(\d+)/.exec(userAgent) ?? /(Chrome)\/(\d+)/.exec(userAgent) ?? [];
  const [, safari] = /Version\/(\d+).* Safari/.exec(userAgent) ?? [];
  if (name) return `${name === 'Edg' ? 'Edge' : name} ${major}`;
  return safari && `Safari ${safari}`;
}
