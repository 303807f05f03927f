let holder: WeakRef<HTMLMediaElement> | undefined;

/** Pauses the player that took it last. A browser would play both at once. */
export function takeAudioFocus(player: HTMLMediaElement) {
  const last = holder?.deref();
  if (last !== player) last?.pause();
  holder = new WeakRef(player);
}
