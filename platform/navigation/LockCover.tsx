import { stopPlaying } from '@platform/media/audio_focus';
import { type CSSProperties, useEffect } from 'react';

/** Hides all screens and overlays of a locked app behind the page's still picture. Alerts lie above it. */
export function LockCover() {
  useEffect(stopPlaying, []);
  return (
    <div className="still" data-testid="lock_cover" style={cover}>
      <svg aria-label={document.title} className="mark" role="img">
        <use href="#mark" />
      </svg>
    </div>
  );
}

const cover: CSSProperties = { inset: 0, position: 'fixed', zIndex: 2 ** 31 - 1 };
