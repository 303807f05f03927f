import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';
import './arriving.css';

/** So long after something has come, a finger may still be on its way to what lies beneath. */
const ARRIVAL_MS = 500;

/** For what comes uninvited over other things: the first touches go through it. */
export function Arriving({ children }: { children: ReactNode }) {
  const [hasArrived, setArrived] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setArrived(true), ARRIVAL_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <div data-arriving={hasArrived ? undefined : ''} style={unseen}>
      {children}
    </div>
  );
}

const unseen: CSSProperties = { display: 'contents' };
