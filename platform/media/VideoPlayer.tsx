import { type Ref, type RefObject, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react';
import { hasAudioFocus, leaveFullScreen } from './audio_focus';
import { mediaAddress } from './media_address';
import { failureOf, loadAgain, placeOf, seekTo, startPlaying, usePlayback } from './use_playback';

export interface VideoPlayerHandle {
  seek(seconds: number): void;
  leaveFullScreen(): void;
  /** For after a failure: goes on where it was, unless something has paused it meanwhile. */
  loadAgain(): void;
}

/** Captions in WebVTT. */
export interface CaptionTrack {
  title: string;
  language: string;
  uri: string;
}

interface Props {
  ref?: Ref<VideoPlayerHandle>;
  /** A server's address or a local path, like the poster and the tracks. */
  uri: string;
  paused: boolean;
  poster?: string;
  controls?: boolean;
  tracks?: readonly CaptionTrack[];
  /** The index of the track that shows. Without one there are no captions. */
  selectedTrack?: number;
  label?: string;
  onReady?: () => void;
  onError?: (error: string) => void;
  /** Stays true while the player waits for more of the file. */
  onPlayingChange?: (isPlaying: boolean) => void;
  /** The playback rate, or 0 while the video is paused. */
  onRateChange?: (rate: number) => void;
  onFullScreenChange?: (isFullScreen: boolean) => void;
  onEnd?: () => void;
  onTouchStart?: () => void;
}

const WHOLLY = 0.99;
const FULL_SCREEN_EVENTS = ['fullscreenchange', 'webkitbeginfullscreen', 'webkitendfullscreen'];

/** Fills its parent. A picture smaller than that isn't enlarged. */
export function VideoPlayer({ ref, uri, paused, poster, controls, tracks = [], selectedTrack, label, ...on }: Props) {
  const video = useRef<HTMLVideoElement>(null);
  const at = useRef(0);
  const isFullScreen = useFullScreen(video, on.onFullScreenChange);
  const isInView = useIsWhollyInView(video);
  const tellRefused = () => on.onPlayingChange?.(false);
  const goOn = (player: HTMLVideoElement) => {
    loadAgain(player, () => at.current);
    if (!paused && hasAudioFocus(player)) startPlaying(player, tellRefused);
    else tellRefused();
  };
  useImperativeHandle(ref, () => ({
    seek: (seconds) => seekTo(video.current, seconds),
    leaveFullScreen: () => leaveFullScreen(video.current),
    loadAgain: () => video.current && goOn(video.current),
  }));
  usePlayback(video, { uri, paused }, tellRefused);
  useCaptions(video, tracks.length, selectedTrack);
  useEndOfLoading(video);

  const notePlace = ({ currentTarget }: { currentTarget: HTMLVideoElement }) => {
    at.current = placeOf(currentTarget, at.current);
  };
  const reportPlayback = ({ currentTarget: player }: { currentTarget: HTMLVideoElement }) => {
    if (!player.error) on.onPlayingChange?.(!player.paused);
    on.onRateChange?.(player.paused ? 0 : player.playbackRate);
  };
  return (
    // biome-ignore lint/a11y/useMediaCaption: its tracks are its children.
    <video
      ref={video}
      src={mediaAddress(uri)}
      poster={poster ? mediaAddress(poster) : undefined}
      aria-label={label}
      controls={controls && (isInView || isFullScreen)}
      // The browser's own download button would send no session, and ignore a server that forbids downloads.
      controlsList="nodownload"
      playsInline
      preload="metadata"
      style={{ display: 'block', height: '100%', objectFit: isFullScreen ? 'contain' : 'scale-down', width: '100%' }}
      onLoadedMetadata={() => on.onReady?.()}
      onTimeUpdate={notePlace}
      onSeeking={notePlace}
      onPlay={() => on.onPlayingChange?.(true)}
      onError={({ currentTarget, target }) => {
        if (target !== currentTarget) return; // a <track> inside has failed
        currentTarget.pause(); // Firefox would play what it has loaded
        on.onError?.(failureOf(currentTarget));
      }}
      onPlaying={reportPlayback}
      onPause={reportPlayback}
      onEnded={() => on.onEnd?.()}
      onPointerDown={({ isPrimary }) => isPrimary && on.onTouchStart?.()}
    >
      {tracks.map(({ title, language, uri: file }) => (
        <track key={`${file} ${title}`} kind="subtitles" label={title} srcLang={language} src={mediaAddress(file)} />
      ))}
    </video>
  );
}

/** Browsers go on loading a video that has gone from the page, and other requests wait for its connection. */
function useEndOfLoading(video: RefObject<HTMLVideoElement | null>) {
  useEffect(() => {
    const player = video.current;
    return () => {
      if (!player || player.isConnected) return; // in development, React also cleans up once while it stays
      player.removeAttribute('src');
      player.load();
    };
  }, [video]);
}

function useCaptions(video: RefObject<HTMLVideoElement | null>, count: number, selected?: number) {
  useEffect(() => {
    const player = video.current;
    const select = () => {
      for (let index = 0; index < count; index++) {
        const track = player?.textTracks[index];
        if (track) track.mode = index === selected ? 'showing' : 'disabled';
      }
    };
    select();
    // The browser may switch on a track in the device's language by itself: when the metadata has loaded, and beside ours
    // when tracks come after that.
    const listening = new AbortController();
    const { signal } = listening;
    const selectOne = () => countShowing(player) > 1 && select();
    player?.addEventListener('loadedmetadata', select, { signal });
    player?.textTracks.addEventListener('change', selectOne, { signal });
    return () => listening.abort();
  }, [video, count, selected]);
}

const countShowing = (player: HTMLVideoElement | null) =>
  Array.from(player?.textTracks ?? []).filter(({ mode }) => mode === 'showing').length;

/**
 * Whether the whole video is in the window. Chromium fits its controls to the part of a video that is in the window
 * when they appear, and never corrects that.
 */
function useIsWhollyInView(video: RefObject<HTMLVideoElement | null>) {
  const [isInView, setInView] = useState(false);
  useEffect(() => {
    const note = (entries: IntersectionObserverEntry[]) =>
      setInView((entries.at(-1)?.intersectionRatio ?? 0) >= WHOLLY);
    const observer = new IntersectionObserver(note, { threshold: WHOLLY });
    if (video.current) observer.observe(video.current);
    return () => observer.disconnect();
  }, [video]);
  return isInView;
}

function useFullScreen(video: RefObject<HTMLVideoElement | null>, onChange: Props['onFullScreenChange']) {
  const [isFullScreen, setFullScreen] = useState(false);
  const report = useEffectEvent(({ type, target }: Event) => {
    const isOn = type === 'webkitbeginfullscreen' || document.fullscreenElement === target;
    setFullScreen(isOn);
    onChange?.(isOn);
  });
  useEffect(() => {
    const listening = new AbortController();
    for (const name of FULL_SCREEN_EVENTS) video.current?.addEventListener(name, report, { signal: listening.signal });
    return () => listening.abort();
  }, [video]);
  return isFullScreen;
}
