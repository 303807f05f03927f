/** The bars of calls, over a channel or a thread. The app makes no calls yet. */
export const FloatingCallContainer = (_props: { channelId: string; threadScreen?: boolean }) => null;
