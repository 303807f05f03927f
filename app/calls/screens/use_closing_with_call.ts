import { useEffect } from 'react';
import { useFromCurrentCall } from '@/calls/components/use_call_stores';
import { dismissBottomSheet } from '@/navigation/navigation';

/** For a sheet about the current call: it would otherwise stay, empty, over whatever lay below the call screen. */
export function useClosingWithCall(): void {
  const hasCall = useFromCurrentCall(Boolean);
  useEffect(() => {
    if (!hasCall) void dismissBottomSheet();
  }, [hasCall]);
}
