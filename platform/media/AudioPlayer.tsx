import { type Ref, useImperativeHandle, useRef } from 'react';
import { mediaAddress } from './media_address';
import { failureOf, seekTo, usePlayback } from './use_playback';

export interface AudioPlayerHandle {
  seek(seconds: number): void;
}

/** Times are in seconds. */
interface Props {
  ref?: Ref<AudioPlayerHandle>;
  /** A server's address or a local path. */
  uri: string;
  paused: boolean;
  /** The track's length is known. Some recordings tell it only once they have been played. */
  onLoad?: (track: { duration: number }) => void;
  onProgress?: (position: { currentTime: number }) => void;
  onEnd?: () => void;
  onError?: (error: string) => void;
  /**
   * The player was paused by something other than `paused`: by another player that has begun, or by the browser, as for
   * a phone call. Also called when the browser refuses to play.
   */
  onAudioFocusLost?: () => void;
}

/** Plays a sound and draws nothing. */
export function AudioPlayer({ ref, uri, paused, onLoad, onProgress, onEnd, onError, onAudioFocusLost }: Props) {
  const audio = useRef<HTMLAudioElement>(null);
  useImperativeHandle(ref, () => ({ seek: (seconds) => seekTo(audio.current, seconds) }), []);
  usePlayback(audio, { uri, paused }, () => onAudioFocusLost?.());
  return (
    // biome-ignore lint/a11y/useMediaCaption: a sound that somebody sent comes without any.
    <audio
      ref={audio}
      src={mediaAddress(uri)}
      preload="metadata"
      onDurationChange={({ currentTarget: { duration } }) => Number.isFinite(duration) && onLoad?.({ duration })}
      onTimeUpdate={({ currentTarget: { currentTime } }) => onProgress?.({ currentTime })}
      // A key on a headset may start it while `paused` is true.
      onPlay={({ currentTarget }) => paused && currentTarget.pause()}
      onPause={({ currentTarget: player }) => !paused && player.paused && !player.ended && onAudioFocusLost?.()}
      onEnded={() => onEnd?.()}
      onError={({ currentTarget }) => onError?.(failureOf(currentTarget))}
    />
  );
}
