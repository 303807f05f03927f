import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { getLastKeyed, isOpenedByEnter } from '@platform/react_native/press';
import { type RefObject, useEffect } from 'react';

/**
 * What was opened by Enter takes the focus, so that one hears it and goes on from there. A channel or thread takes it at
 * its lower end: from its list or top, all its posts would lie between. In a form with a single field, that takes it.
 * While an alert lies over it, nothing else can have the focus: it then follows once that is answered, if by a key.
 */
export function useFocusAfterEnter(target: RefObject<{ focus(): void } | null>) {
  const isInFront = useIsInFront();
  useEffect(() => {
    if (!isOpenedByEnter() || !isInFront()) return;
    target.current?.focus();
    const alert = document.querySelector('dialog:modal');
    const follow = () => getLastKeyed() && isInFront() && target.current?.focus();
    alert?.addEventListener('close', follow, { once: true });
    return () => alert?.removeEventListener('close', follow);
  }, [target, isInFront]);
}
