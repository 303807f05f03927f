/** A run of backticks, or a line of tildes that begins or ends a code block. The first may name a language. */
const MARK = /`+|^ *(~{3,})(?!~) *(?:([^\s~]\S*) *)?$/gm;

/** Removes code from a text, including its marks. It takes linear time for any text, however many marks that has. */
export function removeCode(text: string): string {
  let kept = '';
  let position = 0;
  for (const { start, end } of findCode(text)) {
    if (start < position) continue; // this code is inside other code, which is removed already
    kept += text.slice(position, start);
    position = end;
  }
  return kept + text.slice(position);
}

/** Goes from the last mark to the first, so that each mark finds the nearest later one that closes it. */
function findCode(text: string) {
  const closingEnds = new Map<string, number>();
  const code: { start: number; end: number }[] = [];
  for (const { 0: all, 1: mark = all, 2: language, index } of [...text.matchAll(MARK)].reverse()) {
    const end = closingEnds.get(mark);
    if (end) code.push({ start: index, end });
    if (!language) closingEnds.set(mark, index + all.length);
  }
  return code.reverse();
}
