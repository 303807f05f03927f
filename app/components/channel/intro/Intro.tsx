/** Stands above a channel's first post. It has nothing to say yet. */
export const Intro = (_props: { channelId: string }) => null;
