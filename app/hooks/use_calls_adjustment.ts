/** How much of a list's upper end the bars of calls cover. The app makes no calls yet. */
export const useCallsAdjustment = (_serverUrl: string, _channelId: string): number => 0;
