/** "?page=0&per_page=60". Values that are null or undefined are left out; names are taken as they are. */
export function buildQueryString(params?: Readonly<Record<string, unknown>> | null) {
  const entries = Object.entries(params ?? {});
  if (!entries.length) return '';
  const given = entries.filter(([, value]) => value !== null && value !== undefined);
  return `?${given.map(([name, value]) => `${name}=${encode(String(value))}`).join('&')}`;
}

/** Half an emoji, as the end of a cut text may hold, has no encoding. */
const encode = (text: string) => encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\uFFFD'));
