/** "?page=0&per_page=60". Leaves out null and undefined, and doesn't encode the names. */
export function buildQueryString(params?: Readonly<Record<string, unknown>> | null) {
  const entries = Object.entries(params ?? {});
  if (!entries.length) return '';
  const given = entries.filter(([, value]) => value !== null && value !== undefined);
  return `?${given.map(([name, value]) => `${name}=${encode(String(value))}`).join('&')}`;
}

/** Replaces half an emoji, which may be at the end of a text that was cut off: `encodeURIComponent` would throw. */
const encode = (text: string) => encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\uFFFD'));
