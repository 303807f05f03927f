const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;
const LEFT_TO_RIGHT = /(?![\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc])\p{L}/u;

/**
 * Marks a name that runs against the text around it. That text then keeps its order and begins on its side, whatever
 * stands first. Texts of the app from `formatMessage` have it done.
 */
export function setApart(name: string, { inRightToLeft = false }: { inRightToLeft?: boolean } = {}): string {
  if (inRightToLeft) return LEFT_TO_RIGHT.test(name) ? `\u200f${name}\u200f` : name;
  return RIGHT_TO_LEFT.test(name) ? `\u200e${name}\u200e` : name;
}
