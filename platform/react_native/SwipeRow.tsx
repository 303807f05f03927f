import {
  type CSSProperties,
  type ReactNode,
  type Ref,
  type RefObject,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { followDrags } from './drags';

export interface SwipeRowHandle {
  open(): void;
  close(): void;
}

interface Props {
  ref?: Ref<SwipeRowHandle>;
  /** They lie under the row, at its right end. */
  actions: ReactNode;
  actionsWidth: number;
  /** The row begins to open. */
  onOpen?: () => void;
  children: ReactNode;
}

const FRICTION = 2; // the row goes one point where the finger goes two
const FAR_ENOUGH = 40;
const TOSS_MS = 50; // a row that is let go settles by where it would be after this time
const SETTLE = '250ms';

/**
 * A row that is swiped to the left to show its actions. A tap on the part of its content that still shows, or Escape,
 * closes it. Keys and screen readers can't reach the actions of a closed row: they need a button in the row that opens
 * it.
 */
export function SwipeRow({ ref, actions, actionsWidth, onOpen, children }: Props) {
  const [isOpen, setOpen] = useState(false);
  const frame = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  const latest = useRef({ actionsWidth, isOpen, onOpen });
  useLayoutEffect(() => {
    latest.current = { actionsWidth, isOpen, onOpen };
  });

  const [motion] = useState(() => {
    const settle = (opens: boolean) => {
      place(frame.current, Number(opens), SETTLE);
      setOpen(opens);
    };
    const open = () => {
      if (!latest.current.isOpen) latest.current.onOpen?.();
      settle(true);
    };
    return { settle, open, close: () => settle(false) };
  });
  useImperativeHandle(ref, () => motion, [motion]);
  useLayoutEffect(() => followSwipes(frame.current, latest, motion.settle), [motion]);
  useFocusWhereItIsOpen(content, panel, { isOpen });

  return (
    <div ref={frame} style={box}>
      <div ref={panel} inert={!isOpen} style={{ ...end, width: actionsWidth }}>
        {actions}
      </div>
      <div style={{ ...moving, transform: `translateX(calc(var(--open, 0) * ${-actionsWidth}px))` }}>
        <div ref={content} inert={isOpen}>
          {children}
        </div>
        {isOpen && <div aria-hidden onClick={motion.close} style={cover} />}
      </div>
    </div>
  );
}

/** The style of an action that moves in from the row's end, over `distance` pixels, while the row opens. */
export const comesInFrom = (distance: number) => ({
  transform: `translateX(calc((1 - var(--open, 0)) * ${distance}px))`,
  transitionDuration: 'var(--settle, 0ms)',
  transitionProperty: 'transform',
});

/** Sets how far the row is open, from 0 to 1. The styles of all moving parts depend on it. */
function place(frame: HTMLElement | null, open: number, duration: string) {
  frame?.style.setProperty('--settle', duration);
  frame?.style.setProperty('--open', String(open));
}

type Latest = RefObject<{ actionsWidth: number; isOpen: boolean; onOpen?: () => void }>;

function followSwipes(frame: HTMLElement | null, latest: Latest, settle: (opens: boolean) => void) {
  if (!frame) return undefined;
  let moved = 0;
  const handlers = {
    takes(distance: number) {
      const { isOpen, onOpen } = latest.current;
      if (!isOpen && distance > 0) return false;
      if (!isOpen) onOpen?.();
      return true;
    },
    onMove(distance: number) {
      moved = distance;
      const { isOpen, actionsWidth } = latest.current;
      const open = Number(isOpen) - moved / FRICTION / actionsWidth;
      place(frame, Math.min(1, Math.max(0, open)), '0ms');
    },
    onEnd(speed: number) {
      const way = (moved + speed * TOSS_MS) / FRICTION;
      settle(latest.current.isOpen ? way < FAR_ENOUGH : way < -FAR_ENOUGH);
    },
  };
  const endDrags = followDrags(frame, handlers, 'x');
  const closeOnEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !latest.current.isOpen) return;
    event.preventDefault();
    settle(false);
  };
  frame.addEventListener('keydown', closeOnEscape);
  return () => {
    endDrags();
    frame.removeEventListener('keydown', closeOnEscape);
  };
}

/** Moves the focus to the actions when the row opens, and back to where it was when it closes. */
function useFocusWhereItIsOpen(
  content: RefObject<HTMLElement | null>,
  panel: typeof content,
  { isOpen }: { isOpen: boolean },
) {
  const before = useRef<Element>(null);
  useLayoutEffect(() => {
    const focused = document.activeElement;
    if (isOpen && content.current?.contains(focused)) {
      before.current = focused;
      panel.current?.querySelector<HTMLElement>('[tabindex="0"]')?.focus({ preventScroll: true });
    } else if (!isOpen && panel.current?.contains(focused) && before.current instanceof HTMLElement) {
      before.current.focus({ preventScroll: true });
    }
  }, [isOpen, content, panel]);
}

const box: CSSProperties = { overflow: 'hidden', position: 'relative' };
const end: CSSProperties = { bottom: 0, display: 'flex', position: 'absolute', right: 0, top: 0 };
const moving: CSSProperties = {
  position: 'relative',
  transitionDuration: 'var(--settle, 0ms)',
  transitionProperty: 'transform',
};
const cover: CSSProperties = { inset: 0, position: 'absolute' };
