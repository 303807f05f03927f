import { type RefObject, useEffect, useEffectEvent } from 'react';
import { takeAudioFocus } from './audio_focus';

/** Plays or pauses the element as `paused` says. Calls `onRefused` when the browser wants a press before it plays. */
export function usePlayback(
  element: RefObject<HTMLMediaElement | null>,
  { uri, paused }: { uri: string; paused: boolean },
  onRefused: () => void,
) {
  const refused = useEffectEvent(onRefused);
  useEffect(() => {
    const player = element.current;
    if (!player || !uri) return;
    if (paused) player.pause();
    else startPlaying(player, () => refused());
  }, [element, uri, paused]);
}

/** Calls `onRefused` when the browser wants a press before it plays. */
export function startPlaying(player: HTMLMediaElement, onRefused: () => void) {
  takeAudioFocus(player);
  // `play` also fails when it is paused again at once, which is no fault, and when the file can't be played, which the
  // element reports by itself.
  player.play().catch((error) => error.name === 'NotAllowedError' && onRefused());
}

/** Where the player stands. It may not know after a failure and until it has loaded again, and then `last` holds. */
export const placeOf = ({ currentTime, error, readyState }: HTMLMediaElement, last: number) =>
  currentTime || (readyState && !error) ? currentTime : last;

/** Loads the file once more after a failure, and goes to the place that `placeOf` gave last. */
export function loadAgain(player: HTMLMediaElement, getPlace: () => number) {
  player.load();
  // WebKit may stop there for ever if it is told sooner.
  player.addEventListener('loadedmetadata', () => getPlace() && seekTo(player, getPlace()), { once: true });
}

export function seekTo(player: HTMLMediaElement | null, seconds: number) {
  if (player && Number.isFinite(seconds)) player.currentTime = seconds;
}

export const failureOf = ({ error }: HTMLMediaElement) => error?.message || `Media error ${error?.code}`;
