/**
 * Browsers tell the end of a touch to the element on which it began, even if that has been removed since. What lay
 * around the element would wait for ever, so this tells the nearest one that is still there. Call it once: it listens to
 * the whole page.
 */
export function passOnLostTouches() {
  /** What lay around each touched element, the innermost first. */
  const around = new WeakMap<EventTarget, EventTarget[]>();

  const passOn = (event: Event) => {
    const { type, target, currentTarget, touches, targetTouches, changedTouches } = event as TouchEvent;
    if (target !== currentTarget || !(target instanceof Node) || target.isConnected) return;
    const heir = around.get(target)?.find((other) => other instanceof Node && other.isConnected);
    // A plain event, since not every browser can make a `TouchEvent` from these lists.
    const copy = Object.assign(new Event(type, { bubbles: true }), { touches, targetTouches, changedTouches });
    heir?.dispatchEvent(copy);
  };
  const follow = (event: Event) => {
    const [target, ...others] = event.composedPath();
    if (!target) return;
    around.set(target, others);
    // The next finger on the same element adds no second listener.
    for (const name of ['touchend', 'touchcancel']) target.addEventListener(name, passOn, { passive: true });
  };
  document.addEventListener('touchstart', follow, { capture: true, passive: true });
}
