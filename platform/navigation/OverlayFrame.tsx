import { type CSSProperties, memo, Suspense, useEffect, useRef } from 'react';
import type { OpenScreen } from './navigation';
import { ScreenBoundary } from './ScreenBoundary';
import { RegisteredScreen } from './ScreenContent';
import { useHeading } from './use_heading';
import { useReturningFocus } from './use_returning_focus';

/**
 * Draws an overlay above all screens. With `interceptTouchOutside` it takes all touches. Else those that miss its
 * content reach the screens beneath.
 */
export const OverlayFrame = memo(function OverlayFrame({ screen, covered }: { screen: OpenScreen; covered: boolean }) {
  const element = useRef<HTMLDivElement>(null);
  const takesAll = screen.options.overlay?.interceptTouchOutside === true;
  useReturningFocus(element, { covered: covered || !takesAll });
  const heading = useHeading(element, { isNeeded: takesAll });
  useEffect(() => {
    if (takesAll || !element.current) return;
    const frame = element.current;
    const observer = new MutationObserver(() => letThrough(frame));
    observer.observe(frame, { childList: true, subtree: true });
    letThrough(frame);
    return () => observer.disconnect();
  }, [takesAll]);
  return (
    <div
      ref={element}
      data-testid={screen.name}
      inert={covered}
      {...(takesAll && { role: 'dialog', 'aria-modal': true, 'aria-label': heading })}
      tabIndex={-1}
      style={frame}
    >
      <ScreenBoundary>
        <Suspense fallback={null}>
          <RegisteredScreen screen={screen} />
        </Suspense>
      </ScreenBoundary>
    </div>
  );
});

/**
 * Lets touches through transparent wrappers that are as large as the window. The elements in them still take touches.
 */
function letThrough(wrapper: HTMLElement) {
  wrapper.style.pointerEvents = 'none';
  for (const child of wrapper.children) {
    if (!(child instanceof HTMLElement)) continue;
    if (isBareWrapper(child)) letThrough(child);
    else child.style.pointerEvents = 'auto';
  }
}

function isBareWrapper(element: HTMLElement) {
  const { width, height } = element.getBoundingClientRect();
  const { backgroundColor, display } = getComputedStyle(element);
  const fills = display === 'contents' || (width >= window.innerWidth && height >= window.innerHeight);
  return fills && backgroundColor === 'rgba(0, 0, 0, 0)';
}

const frame: CSSProperties = {
  display: 'flex',
  flexDirection: 'column',
  inset: 0,
  outline: 'none',
  position: 'absolute',
};
