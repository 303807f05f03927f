import type { ReactNode } from 'react';
import { Freeze as Suspended } from 'react-freeze';

interface Props {
  freeze: boolean;
  children: ReactNode;
  /** Drawn beside the content while that is frozen. */
  placeholder?: ReactNode;
}

/** Stops rendering its content while `freeze` is true. What is drawn stays drawn, with its places and sizes. */
export function Freeze({ freeze, children, placeholder = null }: Props) {
  return (
    <Suspended freeze={freeze} placeholder={placeholder}>
      <div ref={keepDrawn}>{children}</div>
    </Suspended>
  );
}

/**
 * React hides suspended content through the `style` of its outermost element. Here a plain object takes the place of
 * that `style`, so that what React sets there has no effect.
 */
function keepDrawn(element: HTMLElement | null) {
  if (!element || Object.hasOwn(element, 'style')) return;
  element.style.display = 'contents';
  Object.defineProperty(element, 'style', { value: {} });
}
