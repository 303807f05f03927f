/** Safari on an iPhone knows only a full screen of its own for videos. */
export type Player = HTMLMediaElement & { webkitDisplayingFullscreen?: boolean; webkitExitFullscreen?: () => void };

let holder: WeakRef<Player> | undefined;

/** Pauses the player that has played last, since a browser would play both at once. */
export function takeAudioFocus(player: Player) {
  if (holder?.deref() !== player) pauseLast();
  holder = new WeakRef(player);
}

/** For what is to be heard alone: a call, or that somebody calls. */
export function pauseLast() {
  holder?.deref()?.pause();
  holder = undefined;
}

/** Whether nothing else was to be heard since the player has begun. */
export const hasAudioFocus = (player: Player) => holder?.deref() === player;

/** Ends what the person hears, and what they see of any video in a window or full screen above the page. */
export function stopPlaying() {
  pauseLast();
  for (const video of document.querySelectorAll('video')) leaveFullScreen(video); // one that never played, too
  if (document.pictureInPictureElement) void document.exitPictureInPicture();
}

export function leaveFullScreen(player?: Player | null) {
  if (player && document.fullscreenElement === player) void document.exitFullscreen();
  else if (player?.webkitDisplayingFullscreen) player.webkitExitFullscreen?.();
}
