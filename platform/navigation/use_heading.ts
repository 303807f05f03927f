import { type RefObject, useEffect, useState } from 'react';

/** What the first heading inside an element says, for as long as it `isNeeded`. It names a dialog without a title. */
export function useHeading(
  element: RefObject<HTMLElement | null>,
  { isNeeded }: { isNeeded: boolean },
): string | undefined {
  const [heading, setHeading] = useState<string>();
  useEffect(() => {
    const frame = element.current;
    if (!isNeeded || !frame) return;
    const read = () => setHeading(frame.querySelector('h1, h2, h3')?.textContent ?? undefined);
    const observer = new MutationObserver(read);
    observer.observe(frame, { characterData: true, childList: true, subtree: true });
    read();
    return () => observer.disconnect();
  }, [element, isNeeded]);
  return heading;
}
