import { useEffect } from 'react';
import { useCurrentCall } from '@/calls/components/use_call_stores';
import { dismissBottomSheet } from '@/navigation/navigation';

/** Closes a sheet about the current call when the call ends. Otherwise it would stay open without content. */
export function useClosingWithCall(): void {
  const hasCall = useCurrentCall(Boolean);
  useEffect(() => {
    if (!hasCall) void dismissBottomSheet();
  }, [hasCall]);
}
