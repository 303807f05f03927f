import { type KeyboardEvent, type PointerEvent, type SyntheticEvent, useRef, useState } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  /** From 0 to 1. */
  progress: number;
  color: string;
  withCursor?: boolean;
  /** The style of the track. */
  style?: StyleProp<ViewStyle>;
  /** The name for screen readers. */
  label?: string;
  /** Receives a value from 0 to 1 when the user taps or drags. The bar only moves when `progress` changes. */
  onSeek?: (fraction: number) => void;
}

const CURSOR_SIZE = 15;
/** How many points a finger must move before it drags the bar. Before that it may be about to scroll the list. */
const DRAG_START = 6;
const KEY_STEPS = new Map(Object.entries({ ArrowLeft: -0.05, ArrowDown: -0.05, ArrowRight: 0.05, ArrowUp: 0.05 }));

/** Shows how far a transfer or an audio file has come. It is moved by transforms, which don't cause a new layout. */
export function ProgressBar({ progress, color, withCursor = false, style, label, onSeek }: Props) {
  const styles = getStyleSheet(useTheme());
  const done = toFraction(progress);
  const { isTouched, handlers } = useSeeking(done, onSeek);
  const shift = (by: number) => [{ transform: [{ translateX: `${by * 100}%` as const }] }, isTouched && styles.still];
  return (
    <div
      {...handlers}
      {...(onSeek ? { role: 'slider', tabIndex: 0 } : { role: 'progressbar' })}
      {...{ 'aria-label': label, 'aria-valuenow': Math.round(done * 100) }}
      style={onSeek ? SEEKABLE_AREA : AREA}
    >
      <View style={[styles.track, withCursor && styles.themedTrack, style]}>
        <View style={[styles.fill, { backgroundColor: color }, shift(done - 1)]} testID="progress_bar.fill" />
      </View>
      {withCursor && (
        <View style={[styles.rail, shift(done)]}>
          <View style={[styles.cursor, { backgroundColor: color }]} testID="progress_bar.cursor" />
        </View>
      )}
    </div>
  );
}

function useSeeking(progress: number, onSeek: Props['onSeek']) {
  const [isTouched, setTouched] = useState(false);
  const touch = useRef({ startX: 0, isDrag: false });
  const seekTo = ({ clientX, currentTarget }: PointerEvent) => {
    const { left, width } = currentTarget.getBoundingClientRect();
    onSeek?.(toFraction((clientX - left) / width));
  };
  const handlers = {
    onPointerDown(event: PointerEvent) {
      if (event.button !== 0) return;
      event.currentTarget.setPointerCapture(event.pointerId);
      touch.current = { startX: event.clientX, isDrag: false };
      setTouched(true);
    },
    onPointerMove(event: PointerEvent) {
      if (!isTouched) return;
      touch.current.isDrag ||= Math.abs(event.clientX - touch.current.startX) >= DRAG_START;
      if (touch.current.isDrag) seekTo(event);
    },
    onPointerUp: (event: PointerEvent) => isTouched && seekTo(event),
    onLostPointerCapture: () => setTouched(false),
    onKeyDown(event: KeyboardEvent) {
      const step = KEY_STEPS.get(event.key);
      if (!step) return;
      event.preventDefault();
      onSeek?.(toFraction(progress + step));
    },
    onTouchStart: keepToItself,
    onMouseDown: keepToItself,
    onClick: keepToItself,
  };
  return { isTouched, handlers };
}

const keepToItself = (event: SyntheticEvent) => event.stopPropagation();

const toFraction = (value: number) => Math.min(Math.max(value || 0, 0), 1);

const AREA = {
  display: 'flex',
  flexDirection: 'column',
  padding: '10px 0',
  position: 'relative',
  width: '100%',
} as const;
const SEEKABLE_AREA = { ...AREA, cursor: 'pointer', touchAction: 'pan-y', userSelect: 'none' } as const;

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  track: {
    backgroundColor: 'rgba(255, 255, 255, 0.16)',
    borderRadius: 2,
    height: 4,
    overflow: 'hidden',
    width: '100%',
  },
  themedTrack: { backgroundColor: changeOpacity(centerChannelColor, 0.2) },
  fill: { flex: 1, transitionDuration: '200ms', transitionProperty: 'transform' },
  // As wide as the track, so that shifting it by per cent moves the cursor along the track.
  rail: {
    inset: 0,
    justifyContent: 'center',
    pointerEvents: 'none',
    position: 'absolute',
    transitionDuration: '100ms',
    transitionProperty: 'transform',
  },
  cursor: { borderRadius: CURSOR_SIZE / 2, height: CURSOR_SIZE, marginLeft: -CURSOR_SIZE / 2, width: CURSOR_SIZE },
  still: { transitionDuration: '0ms' },
}));
