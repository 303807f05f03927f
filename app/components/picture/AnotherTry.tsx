import { useReconnection } from '@/hooks/use_reconnection';

/**
 * Is drawn together with what replaces an image that couldn't be loaded. Calls `onReconnection` to try again, since the
 * connection may have been the reason.
 */
export function AnotherTry({ onReconnection }: { onReconnection: () => void }) {
  useReconnection(onReconnection);
  return null;
}
