import { useReconnection } from '@/hooks/use_reconnection';

/** Stands beside what shows in place of a picture that failed: its request may only have met a lost connection. */
export function AnotherTry({ onReconnection }: { onReconnection: () => void }) {
  useReconnection(onReconnection);
  return null;
}
