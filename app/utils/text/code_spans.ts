/** A run of backticks, or the line that begins or ends a block between tildes; the first may name a language. */
const MARK = /`+|^ *(~{3,})(?!~) *(?:([^\s~]\S*) *)?$/gm;

/** The text without code: what stands between equal marks, with them. Reads long texts once, whatever is in them. */
export function removeCode(text: string): string {
  let kept = '';
  let position = 0;
  for (const { start, end } of findCode(text)) {
    if (start < position) continue; // inside other code
    kept += text.slice(position, start);
    position = end;
  }
  return kept + text.slice(position);
}

/** Goes from the last mark to the first, so that each finds the nearest one after it that closes it. */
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
