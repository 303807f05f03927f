/**
 * The events by which a browser notices a press. For a finger that is its lifting:
 * https://html.spec.whatwg.org/multipage/interaction.html#activation-triggering-input-event
 */
const PRESSES = ['pointerup', 'touchend', 'keydown'];

/** Plays now, or at the next press if the browser allows no sound before one. `signal` ends the wait for it. */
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
