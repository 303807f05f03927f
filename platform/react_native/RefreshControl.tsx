import { type CSSProperties, useEffect, useRef, useState } from 'react';
import type { RefreshControlProps } from 'react-native';
import { ActivityIndicator } from './ActivityIndicator';
import { followPull } from './pull';

/** Refreshes a list that is pulled beyond its beginning. The list is the element that this control is drawn into. */
export function RefreshControl(props: RefreshControlProps) {
  const { refreshing, progressViewOffset = 0, tintColor, colors } = props;
  const place = useRef<HTMLDivElement>(null);
  const indicator = useRef<HTMLDivElement>(null);
  const [isPulled, setPulled] = useState(false);
  const latest = useRef(props);
  useEffect(() => {
    latest.current = props;
  });
  useEffect(() => {
    const list = place.current?.parentElement;
    if (!list) return;
    return followPull(list, {
      onMove(part) {
        setPulled(part > 0);
        if (indicator.current && !latest.current.refreshing) indicator.current.style.opacity = String(part);
      },
      onPulled() {
        if (!latest.current.refreshing && latest.current.enabled !== false) latest.current.onRefresh?.();
      },
    });
  }, []);
  return (
    <div ref={place} style={atTheStart}>
      <div
        ref={indicator}
        aria-hidden={!refreshing}
        style={{ opacity: refreshing ? 1 : 0, paddingTop: progressViewOffset + 12, pointerEvents: 'none' }}
      >
        {/* An unseen spinner would keep the browser drawing frames for good. */}
        {(isPulled || refreshing) && (
          <div style={disc}>
            <ActivityIndicator color={tintColor ?? colors?.[0]} />
          </div>
        )}
      </div>
    </div>
  );
}

const atTheStart: CSSProperties = { height: 0, position: 'sticky', top: 0, zIndex: 1 };
/** The indicator lies over the rows, so it has a background of its own. */
const disc: CSSProperties = {
  background: '#fff',
  borderRadius: '50%',
  boxShadow: '0 1px 4px rgba(0, 0, 0, 0.32)',
  margin: '0 auto',
  padding: 8,
  width: 'fit-content',
};
