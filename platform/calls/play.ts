/** What browsers count as a press: for a finger that is its lifting. */
const PRESSES = ['pointerup', 'touchend', 'keydown'];

/** Plays now or, where the browser wants a press first, at the next one. `signal` ends the waiting. */
export function playWhenAllowed(player: HTMLMediaElement, signal: AbortSignal, onPlaying?: () => void) {
  player.play().then(
    () => signal.aborted || onPlaying?.(),
    (error: unknown) => {
      const needsPress = error instanceof DOMException && error.name === 'NotAllowedError';
      if (needsPress) atNextPress(signal, () => playWhenAllowed(player, signal, onPlaying));
    },
  );
}

function atNextPress(signal: AbortSignal, work: () => void) {
  const pressed = new AbortController();
  const onPress = () => {
    pressed.abort();
    work();
  };
  const options = { capture: true, signal: AbortSignal.any([signal, pressed.signal]) };
  for (const name of PRESSES) window.addEventListener(name, onPress, options);
}
