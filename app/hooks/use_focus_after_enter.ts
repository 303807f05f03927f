import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { focusBeneathAlert } from '@platform/navigation/use_returning_focus';
import { getLastKeyed, isOpenedByEnter } from '@platform/react_native/key_focus';
import { type RefObject, useEffect } from 'react';

/**
 * Gives `target` the focus if its screen was opened by Enter, so that a screen reader reads it and the next keys go
 * there. In a channel or thread, choose something at the lower end: from the top, one would have to go past all posts.
 * In a form with a single field, choose that field. Beneath an alert, `target` gets the focus once the alert was
 * answered by a key.
 */
export function useFocusAfterEnter(target: RefObject<{ focus(): void } | null>) {
  const isInFront = useIsInFront();
  useEffect(() => {
    if (!isOpenedByEnter()) return;
    return focusBeneathAlert(() => void (getLastKeyed() && isInFront() && target.current?.focus()));
  }, [target, isInFront]);
}
