/** Safari on an iPhone knows only a full screen of its own for videos. */
export type Player = HTMLMediaElement & { webkitDisplayingFullscreen?: boolean; webkitExitFullscreen?: () => void };

/** Milliseconds. Firefox ends a service worker after half a minute without an event, and all that loads through it. */
const WAKE_MS = 20_000;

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

/** From now on the service worker stays awake while a picture, a video or the sound that was played last loads. */
export function keepLoading() {
  setInterval(() => isLoading() && navigator.serviceWorker?.controller?.postMessage('stay'), WAKE_MS);
}

const isLoading = () =>
  Array.from(document.images).some(({ complete }) => !complete) ||
  [holder?.deref(), ...document.querySelectorAll<Player>('video[src]')].some(
    (player) => player?.networkState === HTMLMediaElement.NETWORK_LOADING,
  );
