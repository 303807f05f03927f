import { useEffect, useState } from 'react';
import { useMissingPart } from './whole_view';

const PATIENCE_MS = 1000;

/** Like `useMissingPart`, for what may never come, such as a server's answer. */
export function useAwaitedAnswer(isAwaited: boolean) {
  const [isLate, setLate] = useState(false);
  useMissingPart(isAwaited && !isLate);
  useEffect(() => {
    if (!isAwaited) return;
    const timer = setTimeout(() => setLate(true), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, [isAwaited]);
}
