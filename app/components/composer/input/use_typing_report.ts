import { isRecent } from '@platform/device/clock';
import { useRef } from 'react';
import { userTyping } from '@/actions/websocket/user';
import type { ComposerSettings } from '@/components/composer/observe_composer';
import type { DraftPlace } from '@/types/draft';

/** Returns a function to call at each keystroke. It tells the others about it as often as the server allows. */
export function useTypingReport({ serverUrl, channelId, rootId }: DraftPlace, settings: ComposerSettings) {
  const reportedAt = useRef(0);
  return () => {
    if (!settings.tellsOfTyping || isRecent(reportedAt.current, settings.msBetweenTypingEvents)) return;
    reportedAt.current = Date.now();
    userTyping(serverUrl, channelId, rootId);
  };
}
