import type { CSSProperties } from 'react';

/** Hides all screens and overlays of a locked app. Alerts lie above it. */
export const LockCover = () => (
  <div data-testid="lock_cover" style={cover}>
    <img alt={document.title} src="/icon-192.png" style={icon} />
  </div>
);

const cover: CSSProperties = {
  backgroundColor: '#1e325c',
  display: 'grid',
  inset: 0,
  justifyItems: 'center',
  paddingTop: '16vh',
  position: 'fixed',
  zIndex: 2 ** 31 - 1,
};

const icon: CSSProperties = { borderRadius: 20, height: 96, width: 96 };
