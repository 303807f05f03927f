import { useEffect, useState } from 'react';
import { distinctUntilChanged, map, of } from 'rxjs';
import { resetMessageCount } from '@/actions/local/channel';
import { useCallsAdjustment } from '@/calls/views';
import type { Database } from '@/database/objects/database';
import { observeMyChannel } from '@/database/queries/channel';
import { useServerUrl } from '@/hooks/server_context';
import { useIsLoadingPosts } from '@/hooks/use_loading_posts';
import { withObservables } from '@/hooks/with_observables';
import { MoreMessagesView } from './MoreMessagesView';

/** How far up the user has read, compared to the line above the new messages. */
export interface ReadingPlace {
  /** Whether the line is on screen or below it. */
  hasReachedLine: boolean;
  /** How many posts are below the uppermost item on screen. */
  seen: number;
}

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
  scrollToLine: () => void;
  testID?: string;
}

function Banner({ channelId, unreadReplies, place, unreadCount, isManualUnread, scrollToLine, testID }: Props) {
  const isThread = unreadReplies !== undefined;
  const serverUrl = useServerUrl();
  const [count, setCount] = useState(0);
  const [dismissedAt, setDismissedAt] = useState<number>();
  const hasReachedLine = Boolean(place?.hasReachedLine) && !isManualUnread;
  const remaining = isManualUnread || dismissedAt === unreadCount ? 0 : unreadCount;

  // Keeps the last number if there are more posts above than the database has counted as unread.
  const left = place && !hasReachedLine ? remaining - place.seen : 0;
  if (left > 0 && left !== count) setCount(left);
  if (dismissedAt !== undefined && dismissedAt !== unreadCount) setDismissedAt(undefined);

  useEffect(() => {
    if (!hasReachedLine || !unreadCount) return;
    setDismissedAt(unreadCount);
    if (!isThread) void resetMessageCount(serverUrl, channelId);
  }, [hasReachedLine, unreadCount, serverUrl, channelId, isThread]);

  const mayShow = place !== undefined && !hasReachedLine && remaining > 0;
  const [isShown, setShown] = useState(false);
  const shouldShow = mayShow && (left > 0 || isShown);
  if (shouldShow !== isShown) setShown(shouldShow);

  function close() {
    setDismissedAt(unreadCount);
    if (!isThread) void resetMessageCount(serverUrl, channelId);
  }

  return (
    <MoreMessagesView
      {...{ isShown, count, testID }}
      isLoading={useIsLoadingPosts(channelId)}
      top={useCallsAdjustment(serverUrl, channelId)}
      onPress={scrollToLine}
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
