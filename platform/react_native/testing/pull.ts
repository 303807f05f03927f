/** For tests: pulls a list down by a finger that begins on `target`. */
export function pull(target: Element, distance: number) {
  for (const [name, clientY] of [
    ['touchstart', 10],
    ['touchmove', 10 + distance],
    ['touchend', 10 + distance],
  ] as const) {
    const touches = [new Touch({ identifier: 1, target, clientX: 5, clientY })];
    target.dispatchEvent(new TouchEvent(name, { bubbles: true, touches: name === 'touchend' ? [] : touches }));
  }
}
