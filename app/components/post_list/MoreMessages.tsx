import { useCallback, useEffect, useState } from 'react';
import { distinctUntilChanged, map, of } from 'rxjs';
import { resetMessageCount } from '@/actions/local/channel';
import { useCallsAdjustment } from '@/calls/views';
import type { Database } from '@/database/objects/database';
import { observeMyChannel } from '@/database/queries/channel';
import { useServerUrl } from '@/hooks/server_context';
import { useIsWatched } from '@/hooks/use_is_watched';
import { useIsLoadingPosts } from '@/hooks/use_loading_posts';
import { withObservables } from '@/hooks/with_observables';
import { MoreMessagesView } from './MoreMessagesView';
import { hasReachedLine, type ReadingPlace } from './use_reading_place';

interface Subject {
  channelId: string;
  /** The number of unread replies of a collapsed thread, which isn't part of the channel's. */
  unreadReplies?: number;
}

interface Props extends Subject {
  /** Undefined if there is no line, or before the list has reported what is on screen. */
  place?: ReadingPlace;
  unreadCount: number;
  isManualUnread: boolean;
  /** Leads to the first unread post, before which so many may be missing. */
  goToLine: (missing: number) => void;
  testID?: string;
}

function Banner({ channelId, unreadReplies, place, unreadCount, isManualUnread, goToLine, testID }: Props) {
  const isThread = unreadReplies !== undefined;
  const serverUrl = useServerUrl();
  const isLooking = useIsWatched();
  const [dismissedAt, setDismissedAt] = useState<number>();
  if (dismissedAt !== undefined && dismissedAt !== unreadCount) setDismissedAt(undefined);
  const isDone = hasReachedLine(place) && !isManualUnread && isLooking;

  const close = useCallback(() => {
    setDismissedAt(unreadCount);
    if (!isThread) void resetMessageCount(serverUrl, channelId);
  }, [unreadCount, serverUrl, channelId, isThread]);
  useEffect(() => {
    if (isDone && unreadCount) close();
  }, [isDone, unreadCount, close]);

  const { hasFirst = true, seen = 0, above = 0 } = place ?? {};
  const left = hasFirst ? above : Math.max(unreadCount - seen, above); // `unreadCount` includes what isn't loaded
  const isShown = left > 0 && unreadCount > 0 && !isManualUnread && dismissedAt !== unreadCount;
  const [count, setCount] = useState(0); // stays while the banner slides away
  if (isShown && left !== count) setCount(left);

  function jump() {
    goToLine(left);
    if (hasFirst) close(); // it would cover the line for a moment
  }

  return (
    <MoreMessagesView
      {...{ isShown, count, testID }}
      isLoading={useIsLoadingPosts(channelId)}
      top={useCallsAdjustment(serverUrl, channelId)}
      onPress={jump}
      onClose={close}
    />
  );
}

/** A banner that says how many unread posts are above. A press scrolls to the first of them. */
export const MoreMessages = withObservables(
  ['channelId', 'unreadReplies'],
  ({ database, channelId, unreadReplies }: Subject & { database: Database }) => {
    if (unreadReplies !== undefined) return { unreadCount: of(unreadReplies), isManualUnread: of(false) };
    const member = observeMyChannel(database, channelId);
    return {
      unreadCount: member.pipe(
        map((one) => one?.messageCount ?? 0),
        distinctUntilChanged(),
      ),
      isManualUnread: member.pipe(
        map((one) => one?.manuallyUnread ?? false),
        distinctUntilChanged(),
      ),
    };
  },
)(Banner);
