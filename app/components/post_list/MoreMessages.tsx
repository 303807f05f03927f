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

/** How far up somebody has read, seen from the line of new messages. */
export interface ReadingPlace {
  /** The line is on screen, or lies below it. */
  hasReachedLine: boolean;
  /** The posts below the topmost item on screen. */
  seen: number;
}

interface Subject {
  channelId: string;
  /** Of a collapsed thread, which counts by itself. */
  unreadReplies?: number;
}

interface Props extends Subject {
  /** Nothing without a line, and until the list has told what is on screen. */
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

  // Where more are above than the store has counted, the last number stays.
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
    void resetMessageCount(serverUrl, channelId);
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

/** Tells how many unread posts lie above the screen, and leads to the first of them. */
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
