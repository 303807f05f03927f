/** What has been pressed to open something may look so until that is there. Nobody then presses it again. */

interface Presser {
  /** Whether it looks pressed though no finger is on it. */
  hold(isHeld: boolean): void;
}

/** What is being pressed right now. */
let current: Presser | undefined;
let held: { presser: Presser; works: number } | undefined;

/** Runs the handler of a press. Whatever else has been pressed before is held no longer: its work no longer matters. */
export function handlePress(presser: Presser, handler: () => void) {
  if (held && held.presser !== presser) letGo();
  current = presser;
  try {
    handler();
  } finally {
    current = undefined;
  }
}

/** Called by the handler of a press. What was pressed looks so until the returned function is called. */
export function holdPress(): () => void {
  if (!current) return () => {};
  held ??= { presser: current, works: 0 };
  held.works++;
  current.hold(true);
  const mine = held;
  return () => {
    mine.works--;
    if (!mine.works && held === mine) letGo();
  };
}

function letGo() {
  held?.presser.hold(false);
  held = undefined;
}
