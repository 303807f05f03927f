import { useIntl } from 'react-intl';
import { combineLatest, firstValueFrom } from 'rxjs';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { getCurrentCall } from '@/state/calls/stores';
import { observeEndCallDetails } from './observers';

/** The press that asks whether to leave the current call, or to end it where the user may. */
export function useLeaveCall(onLeft?: () => void): () => void {
  const intl = useIntl();
  return usePreventDoubleTap(async () => {
    const { leaveCallConfirmation } = await import('@/actions/calls/join');
    const { otherParticipants, isAdmin, isHost } = await firstValueFrom(combineLatest(observeEndCallDetails()));
    const call = getCurrentCall();
    if (!call) return;
    await leaveCallConfirmation(intl, otherParticipants, isAdmin, isHost, call.serverUrl, call.channelId, onLeft);
  });
}
