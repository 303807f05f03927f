import { useEffect } from 'react';
import { useCurrentCall } from '@/calls/components/use_call_stores';
import { dismissBottomSheet } from '@/navigation/navigation';

/**
 * Closes a sheet about the current call when the call ends. Otherwise it would stay open without content. One about a
 * session closes when that leaves the call.
 */
export function useClosingWithCall(sessionId?: string): void {
  const isOver = useCurrentCall((call) => !call || (sessionId !== undefined && !call.sessions[sessionId]));
  useEffect(() => {
    if (isOver) void dismissBottomSheet();
  }, [isOver]);
}
