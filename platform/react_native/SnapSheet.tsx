import {
  type CSSProperties,
  createContext,
  type ReactNode,
  type Ref,
  use,
  useCallback,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { SheetMotion, type SheetParts, type SnapPoint } from './sheet_motion';
import type { Spring } from './spring_path';
import { useKeyboardOverlap } from './use_keyboard_overlap';

export interface SnapSheetHandle {
  /** `onRest` is called with 0 when the sheet is closed. */
  close(): void;
}

const ExpandContext = createContext(() => {});

/**
 * For components in a sheet or its footer: gives a function that raises the sheet to its highest. Outside a sheet, the
 * function does nothing.
 */
export const useExpandSheet = () => use(ExpandContext);

interface Props {
  ref?: Ref<SnapSheetHandle>;
  /** The heights at which the sheet rests, the lowest first. At the lowest one it is closed. */
  snapPoints: readonly SnapPoint[];
  /** The index of the snap point at which the sheet opens. */
  initialIndex: number;
  spring: Spring;
  backdropOpacity: number;
  /** What screen readers call the shade, which closes the sheet. */
  closeLabel: string;
  /** Drawn over the sheet, at its upper edge. */
  handle?: ReactNode;
  /** Drawn at the lower edge of the screen, wherever the sheet rests, and covers what is there. */
  footer?: ReactNode;
  style?: StyleProp<ViewStyle>;
  onMoveStart: () => void;
  /** The sheet has come to rest at the snap point with this index. */
  onRest: (index: number) => void;
  children: ReactNode;
}

/**
 * A panel that rises from the lower edge and is dragged between some heights. Lists in it need nothing special: a drag
 * moves the sheet as far as it can follow, then the list. While the keyboard is open the sheet is at its highest.
 */
export function SnapSheet(props: Props) {
  const { ref, closeLabel, handle, footer, style, children } = props;
  const frame = useRef<HTMLDivElement>(null);
  const { height, overlap } = useKeyboardOverlap(frame);
  const { close, expand, ...parts } = useSheetMotion(props, { staysHighest: height > 0 });
  useImperativeHandle(ref, () => ({ close }));
  return (
    <div ref={frame} style={fill}>
      <div ref={parts.room} style={{ ...fill, bottom: overlap, overflow: 'clip' }}>
        {/* Whoever uses keys closes the sheet by Escape, so Tab needn't stop here. */}
        <button
          ref={parts.backdrop}
          type="button"
          aria-label={closeLabel}
          tabIndex={-1}
          onClick={close}
          style={shade}
        />
        <div ref={parts.sheet} style={panel}>
          <View style={[StyleSheet.absoluteFill, style]} />
          {handle}
          <div ref={parts.body} style={content}>
            <ExpandContext value={expand}>{children}</ExpandContext>
          </div>
        </div>
        <div ref={parts.footer} style={edge}>
          <ExpandContext value={expand}>{footer}</ExpandContext>
        </div>
      </div>
    </div>
  );
}

function useSheetMotion(props: Props, { staysHighest }: { staysHighest: boolean }) {
  const room = useRef<HTMLDivElement>(null);
  const backdrop = useRef<HTMLButtonElement>(null);
  const sheet = useRef<HTMLDivElement>(null);
  const body = useRef<HTMLDivElement>(null);
  const footer = useRef<HTMLDivElement>(null);
  const motion = useRef<SheetMotion>(undefined);

  const latest = useRef({ ...props, staysHighest });
  useLayoutEffect(() => {
    latest.current = { ...props, staysHighest };
    motion.current?.fit(props.snapPoints, { staysHighest });
  });
  useLayoutEffect(() => {
    const parts = {
      room: room.current,
      backdrop: backdrop.current,
      sheet: sheet.current,
      body: body.current,
      footer: footer.current,
    };
    if (!isWhole(parts)) return;
    const made = new SheetMotion(parts, {
      ...latest.current,
      onMoveStart: () => latest.current.onMoveStart(),
      onRest: (index) => latest.current.onRest(index),
    });
    motion.current = made;
    const observer = new ResizeObserver(() =>
      made.fit(latest.current.snapPoints, { staysHighest: latest.current.staysHighest }),
    );
    observer.observe(parts.room);
    const endDrags = made.followDrags();
    return () => {
      observer.disconnect();
      endDrags();
    };
  }, []);
  const close = () => motion.current?.close();
  const expand = useCallback(() => motion.current?.expand(), []);
  return { room, backdrop, sheet, body, footer, close, expand };
}

const isWhole = (parts: { [Name in keyof SheetParts]: SheetParts[Name] | null }): parts is SheetParts =>
  Object.values(parts).every((part) => part !== null);

const fill: CSSProperties = { bottom: 0, left: 0, position: 'absolute', right: 0, top: 0 };
const shade: CSSProperties = {
  ...fill,
  backgroundColor: '#000',
  border: 0,
  cursor: 'auto',
  opacity: 0,
  width: '100%',
  height: '100%',
};
const panel: CSSProperties = { bottom: 0, height: 0, left: 0, position: 'absolute', right: 0, userSelect: 'none' };
const edge: CSSProperties = { ...fill, paddingBottom: 'env(safe-area-inset-bottom)', top: 'auto' };
const content: CSSProperties = {
  boxSizing: 'border-box',
  display: 'flex',
  flexDirection: 'column',
  paddingBottom: 'env(safe-area-inset-bottom)',
  position: 'relative',
};
