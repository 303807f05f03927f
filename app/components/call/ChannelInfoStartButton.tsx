/** Starts, joins or leaves a channel's call. The app makes no calls yet. */
export const ChannelInfoStartButton = (_props: { channelId: string; dismissChannelInfo: () => void }) => null;
