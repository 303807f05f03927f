import type { ReactNode } from 'react';
import { Freeze as Suspended } from 'react-freeze';

interface Props {
  freeze: boolean;
  children: ReactNode;
  /** Drawn as well while it is frozen. */
  placeholder?: ReactNode;
}

/** Keeps its content from rendering anew. What is drawn stays drawn, with its places and sizes. */
export function Freeze({ freeze, children, placeholder = null }: Props) {
  return (
    <Suspended freeze={freeze} placeholder={placeholder}>
      <div ref={keepDrawn}>{children}</div>
    </Suspended>
  );
}

/** React hides what is suspended through the style of its outermost element. This one's goes nowhere. */
function keepDrawn(element: HTMLElement | null) {
  if (!element || Object.hasOwn(element, 'style')) return;
  element.style.display = 'contents';
  Object.defineProperty(element, 'style', { value: {} });
}
