let holder: WeakRef<HTMLMediaElement> | undefined;

/** Pauses the player that has played last, since a browser would play both at once. */
export function takeAudioFocus(player: HTMLMediaElement) {
  const last = holder?.deref();
  if (last !== player) last?.pause();
  holder = new WeakRef(player);
}
