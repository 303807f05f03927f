import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import {
  InteractionManager,
  Modal,
  Pressable,
  type StyleProp,
  StyleSheet,
  View,
  type ViewInstance,
  type ViewStyle,
} from 'react-native';

type Placement = 'top' | 'bottom' | 'left';

interface Props {
  /** Whether to show the tooltip. It appears after all running animations. */
  isVisible: boolean;
  /** Is drawn on a white background in every theme. */
  content: ReactNode;
  /** On which side of the children the tooltip is. */
  placement: Placement;
  /** Is called after a press beside the tooltip, also on children that can't be pressed, or on the back button. */
  onClose: () => void;
  contentStyle?: StyleProp<ViewStyle>;
  /** Are drawn a second time above the dimmed window, where they can be pressed. */
  children: ReactNode;
}

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

const ARROW = 12;
const GAP = 12;
const MARGIN = 12;

/** Dims the window and shows a tooltip that points at the children. */
export function Tooltip({ isVisible, content, placement, onClose, contentStyle, children }: Props) {
  const anchor = useRef<ViewInstance>(null);
  const box = useBoxInWindow(anchor, { isWanted: isVisible });
  return (
    <>
      <View ref={anchor}>{children}</View>
      {box && (
        <Modal animationType="fade" onRequestClose={onClose} transparent>
          <Pressable aria-hidden onPress={onClose} style={styles.backdrop} tabIndex={-1} testID="tooltip.backdrop" />
          <Bubble box={box} placement={placement} style={contentStyle}>
            {content}
          </Bubble>
          <View style={[styles.copy, box]}>{children}</View>
        </Modal>
      )}
    </>
  );
}

/** Returns the view's place in the window. Checks it in every frame, because there is no event when a parent moves. */
function useBoxInWindow(view: RefObject<ViewInstance | null>, { isWanted }: { isWanted: boolean }): Box | undefined {
  const [box, setBox] = useState<Box>();
  useEffect(() => {
    if (!isWanted) return;
    let frame = 0;
    const follow = () => {
      frame = requestAnimationFrame(follow);
      if (!view.current) return;
      const { left, top, width, height } = view.current.getBoundingClientRect();
      const now = { left, top, width, height };
      setBox((before) => (JSON.stringify(before) === JSON.stringify(now) ? before : now));
    };
    const waiting = InteractionManager.runAfterInteractions(follow);
    return () => {
      waiting.cancel();
      cancelAnimationFrame(frame);
      setBox(undefined);
    };
  }, [view, isWanted]);
  return box;
}

interface BubbleProps {
  box: Box;
  placement: Placement;
  style: StyleProp<ViewStyle>;
  children: ReactNode;
}

/**
 * Divides the free space beside the tooltip in the same proportion in which the arrow divides the window. That way the
 * arrow always touches the tooltip.
 */
function Bubble({ box, placement, style, children }: BubbleProps) {
  const { lane, tip, before, after } = placeBeside(box, placement);
  return (
    <>
      <View style={[styles.lane, lane]}>
        <View style={{ flexGrow: before }} />
        <View style={[styles.bubble, style]}>{children}</View>
        <View style={{ flexGrow: after }} />
      </View>
      <View style={[styles.arrow, tip]} />
    </>
  );
}

function placeBeside({ left, top, width, height }: Box, placement: Placement) {
  const x = left + width / 2;
  const y = top + height / 2;
  const across = { before: x, after: window.innerWidth - x };
  const below = top + height + GAP;
  const places = {
    top: {
      ...across,
      lane: { alignItems: 'flex-end', flexDirection: 'row', height: top - GAP - MARGIN },
      tip: { left: x, top: top - GAP },
    },
    bottom: {
      ...across,
      // Grows upwards, over the children, if the tooltip needs more room than there is below them.
      lane: {
        alignItems: 'flex-start',
        flexDirection: 'row',
        minHeight: Math.max(0, window.innerHeight - MARGIN - below),
        top: 'auto',
      },
      tip: { left: x, top: Math.min(below, window.innerHeight - MARGIN - ARROW) },
    },
    left: {
      before: y,
      after: window.innerHeight - y,
      lane: { alignItems: 'flex-end', width: left - GAP - MARGIN },
      tip: { left: left - GAP, top: y },
    },
  } as const;
  return places[placement];
}

const styles = StyleSheet.create({
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0, 0, 0, 0.5)' },
  copy: { pointerEvents: 'box-none', position: 'absolute' },
  lane: {
    bottom: MARGIN,
    left: MARGIN,
    pointerEvents: 'box-none',
    position: 'absolute',
    right: MARGIN,
    top: MARGIN,
    zIndex: 1,
  },
  bubble: {
    backgroundColor: '#fff',
    borderRadius: 8,
    boxShadow: '0 2px 2px rgba(0, 0, 0, 0.16)',
    flexShrink: 1,
    maxWidth: '100%',
  },
  arrow: {
    backgroundColor: '#fff',
    height: ARROW,
    margin: -ARROW / 2,
    position: 'absolute',
    transform: [{ rotate: '45deg' }],
    width: ARROW,
  },
});
