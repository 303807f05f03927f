import type { Theme } from '@/constants/preferences';
import { channelState, resetChannelState } from './channel';
import { notificationState, resetNotificationState } from './notification';
import { postState, resetPostState } from './post';
import { resetTeamState, teamState } from './team';
import { resetThreadState, threadState } from './thread';

/** Values that callers read and assign themselves. */
interface Values {
  /** One-time notices that were shown since the app started. */
  noticeShown: Set<string>;
  theme?: Theme;
}

const initialValues = (): Values => ({
  noticeShown: new Set(),
  theme: undefined,
});

/** What the app knows only while it runs. */
export const EphemeralStoreSingleton = {
  ...initialValues(),
  ...channelState,
  ...notificationState,
  ...postState,
  ...teamState,
  ...threadState,

  reset(): void {
    Object.assign(EphemeralStoreSingleton, initialValues());
    resetChannelState();
    resetNotificationState();
    resetPostState();
    resetTeamState();
    resetThreadState();
  },
};
