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
  /** Whether the app is starting. False when it opens a screen anew for an added server or after a logout. */
  coldStart?: boolean;
  serverUrl?: string;
  displayName?: string;
  /** Set after a logout: the app then doesn't connect again by itself. */
  isLoggedOut?: boolean;
  /** The server has ended the session, which the screens for signing in again say. */
  isSessionOver?: boolean;
  /** The link or the notification that the app opens with. */
  extra?: ParsedDeepLink | ReceivedNotification;
  /** What the app opens with belongs to no known server. */
  launchError?: boolean;
}
