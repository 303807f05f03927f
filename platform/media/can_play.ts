const answers = new Map<string, boolean>();

/** Whether the browser says that it plays a type of files. It plays some of which it doesn't say so. */
export function canPlay(type: string) {
  const known = answers.get(type);
  if (known !== undefined) return known;
  const answer = Boolean(globalThis.document?.createElement('video').canPlayType(type));
  answers.set(type, answer);
  return answer;
}
