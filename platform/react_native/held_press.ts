/**
 * A component that was pressed to open something can look pressed until that thing is there, so that nobody presses the
 * component again.
 */

interface Presser {
  /** Whether it looks pressed though no finger is on it. */
  hold(isHeld: boolean): void;
}

/** The component whose press handler is running. */
let current: Presser | undefined;
let held: { presser: Presser; works: number } | undefined;

/**
 * Runs the handler of a press. Another component that still looks pressed stops doing so: its work no longer matters.
 */
export function handlePress(presser: Presser, handler: () => void) {
  if (held && held.presser !== presser) letGo();
  current = presser;
  try {
    handler();
  } finally {
    current = undefined;
  }
}

/**
 * Call this in the handler of a press, before it awaits anything. The pressed component looks pressed until each
 * returned function has been called, or another component is pressed.
 */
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
