import { useEffect, useRef } from 'react';
import { playWhenAllowed } from './play';
import { streamAt } from './streams';

interface Props {
  /** The URL that `streamURL(stream)` returned. */
  streamURL: string;
  label?: string;
}

/** Shows the whole picture of a stream, as large as the parent allows. Presses go through it to what lies below. */
export function RTCView({ streamURL, label }: Props) {
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    const player = video.current;
    if (!player) return;
    const showing = new AbortController();
    player.srcObject = streamAt(streamURL) ?? null;
    playWhenAllowed(player, showing.signal);
    return () => {
      showing.abort();
      player.srcObject = null;
    };
  }, [streamURL]);

  return <video ref={video} aria-label={label} autoPlay muted playsInline disablePictureInPicture style={FILL} />;
}

const FILL = {
  height: '100%',
  inset: 0,
  objectFit: 'contain',
  pointerEvents: 'none',
  position: 'absolute',
  width: '100%',
} as const;
