import { useIntl } from 'react-intl';
import { combineLatest, firstValueFrom } from 'rxjs';
import { getCurrentCall } from '@/calls/state/stores';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { observeEndCallDetails } from './observers';

/** Returns a press handler that asks whether to leave the current call, or to end it for everyone if the user may. */
export function useLeaveCall(onLeft?: () => void): () => void {
  const intl = useIntl();
  return usePreventDoubleTap(async () => {
    const { leaveCallConfirmation } = await import('@/calls/actions/join');
    const { otherParticipants, isAdmin, isHost } = await firstValueFrom(combineLatest(observeEndCallDetails()));
    const call = getCurrentCall();
    if (!call) return;
    const mayEnd = !SecurityManagerSingleton.awaitsUnlock(call.serverUrl); // whoever holds the device now may only leave
    await leaveCallConfirmation(intl, {
      otherParticipants,
      isAdmin: isAdmin && mayEnd,
      isHost: isHost && mayEnd,
      serverUrl: call.serverUrl,
      channelId: call.channelId,
      onLeft,
    });
  });
}
