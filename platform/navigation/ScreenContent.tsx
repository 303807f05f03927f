import { Freeze } from '@platform/react_native/Freeze';
import { type CSSProperties, Suspense, useEffect, useLayoutEffect, useMemo, useReducer, useState } from 'react';
import { ActivityIndicator } from 'react-native';
import type { OpenScreen } from './navigation';
import { ScreenBoundary } from './ScreenBoundary';
import type { TopBarOptions } from './screen_options';
import { loadScreen, screenComponent } from './screen_registry';
import { TopBar } from './TopBar';
import { ScreenKeyContext } from './use_is_in_front';
import { useMissingPart } from './whole_view';

const PATIENCE_MS = 250;

interface Props {
  screen: OpenScreen;
  topBar?: TopBarOptions;
  canGoBack: boolean;
  frozen: boolean;
  /** The content is drawn, has failed, or takes longer than `PATIENCE_MS` to load. */
  onReady: () => void;
}

export function ScreenContent({ screen, topBar, canGoBack, frozen, onReady }: Props) {
  useRedrawWhenLoaded(screen.name);
  const hasBar = topBar && topBar.visible !== false && topBar.height !== 0;
  return (
    <>
      {hasBar && <TopBar screenId={screen.id} options={topBar} canGoBack={canGoBack} />}
      <div style={{ ...content, contentVisibility: frozen && screen.phase !== 'replaced' ? 'hidden' : undefined }}>
        <Freeze freeze={frozen}>
          <ScreenBoundary onError={onReady}>
            <Suspense fallback={<Loading onLate={onReady} />}>
              <RegisteredScreen screen={screen} />
              <Standing onStand={onReady} />
            </Suspense>
          </ScreenBoundary>
        </Freeze>
      </div>
    </>
  );
}

/** Draws the screen as soon as its code has loaded. Left to itself, React keeps a fallback for 300 ms. */
function useRedrawWhenLoaded(name: string) {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => void loadScreen(name).then((hasCome) => hasCome && redraw()), [name]);
}

/** Renders the screen's component again only when its props have changed, not whenever the screen moves. */
export function RegisteredScreen({ screen: { key, id, name, props } }: { screen: OpenScreen }) {
  const [Component] = useState(() => screenComponent(name));
  const drawn = useMemo(() => <Component {...props} componentId={id} />, [Component, id, props]);
  return <ScreenKeyContext value={key}>{drawn}</ScreenKeyContext>;
}

function Standing({ onStand }: { onStand: () => void }) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: it reports only once.
  useLayoutEffect(onStand, []);
  return null;
}

function Loading({ onLate }: { onLate: () => void }) {
  useMissingPart(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it reports only once.
  useEffect(() => {
    const timer = setTimeout(onLate, PATIENCE_MS);
    return () => clearTimeout(timer);
  }, []);
  return <ActivityIndicator style={{ flex: 1 }} />;
}

const content: CSSProperties = {
  display: 'flex',
  flexDirection: 'column',
  flexGrow: 1,
  minHeight: 0,
  position: 'relative',
};
