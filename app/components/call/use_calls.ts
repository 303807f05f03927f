// The app makes no calls yet.

/** Whether a call can be started or joined in the channel. */
export const useAreCallsEnabled = (_channelId: string, _channelType?: string): boolean => false;

/** How much of a list's upper end the bars of calls cover. */
export const useCallsAdjustment = (_serverUrl: string, _channelId: string): number => 0;
