import { type RefObject, useEffect, useEffectEvent } from 'react';
import { takeAudioFocus } from './audio_focus';

/** Plays or pauses the element as its owner says. `onRefused`: the browser plays only after a press. */
export function usePlayback(
  element: RefObject<HTMLMediaElement | null>,
  { uri, paused }: { uri: string; paused: boolean },
  onRefused: () => void,
) {
  const refused = useEffectEvent(onRefused);
  useEffect(() => {
    const player = element.current;
    if (!player || !uri) return;
    if (paused) return player.pause();
    takeAudioFocus(player);
    // Other failures are a pause that came first, or the element's own error, which it reports.
    player.play().catch((error) => error.name === 'NotAllowedError' && refused());
  }, [element, uri, paused]);
}

export function seekTo(player: HTMLMediaElement | null, seconds: number) {
  if (player && Number.isFinite(seconds)) player.currentTime = seconds;
}

export const failureOf = ({ error }: HTMLMediaElement) => error?.message || `Media error ${error?.code}`;
