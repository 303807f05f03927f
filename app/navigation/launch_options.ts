import type { DeepLink, Launch } from '@/constants';
import type { ReceivedNotification } from '@/utils/notification';

/** A link into a chat server. Without data it leads nowhere. */
export interface ParsedDeepLink {
  type: (typeof DeepLink)[keyof typeof DeepLink];
  /** As it was given. */
  url: string;
  data?: {
    /** Without its scheme. */
    serverUrl: string;
    teamName?: string;
    channelName?: string;
    userName?: string;
    postId?: string;
  };
}

/** Why and where the app opens: the props of the first screen, whichever that is. */
export interface LaunchOptions {
  launchType: (typeof Launch)[keyof typeof Launch];
  /** The app starts, other than for a new server or after a logout. */
  coldStart?: boolean;
  serverUrl?: string;
  displayName?: string;
  /** After a logout the person decides whether to connect again. */
  isLoggedOut?: boolean;
  /** The link or the notification that the app opens with. */
  extra?: ParsedDeepLink | ReceivedNotification;
  /** What the app opens with belongs to no known server. */
  launchError?: boolean;
}
