import { type RefObject, useCallback, useEffect, useState } from 'react';
import type { ReverseListHandle } from '@/components/list/ReverseList';
import type { PostRow } from '@/components/post/post_row';
import { Events } from '@/constants';
import { DeviceEvents } from '@/utils/device_events';
import { isFromWebhook, isOnServer, isPostEphemeral } from '@/utils/post/post';

/** The distance in points from the newest end at which the button appears that scrolls back. */
const FAR = 160;
/** Scroll offsets aren't always integers. */
const AT_END = 1;
/** How many milliseconds to wait until a sent message has its row. */
const AFTER_SEND = 400;

/** Returns how far a list is from its newest end, and whether others have written since it was there. */
export function useNewestEnd(list: RefObject<ReverseListHandle | null>, location: string, rows: readonly PostRow[]) {
  const newestAt = rows.findLast(({ post }) => isOnServer(post) || isPostEphemeral(post))?.post.createAt ?? 0;
  const [distance, setDistance] = useState<'none' | 'near' | 'far'>('none');
  const [seenUntil, setSeenUntil] = useState(newestAt);
  if (distance === 'none' && seenUntil !== newestAt) setSeenUntil(newestAt);

  const onOffset = useCallback((offset: number) => {
    if (offset <= AT_END) setDistance('none');
    else setDistance(offset > FAR ? 'far' : 'near');
  }, []);
  const scrollToEnd = useCallback(() => list.current?.scrollToEnd({ animated: true }), [list]);

  useEffect(() => {
    const listener = DeviceEvents.addListener(Events.POST_LIST_SCROLL_TO_BOTTOM, (screen) => {
      if (screen === location) setTimeout(scrollToEnd, AFTER_SEND);
    });
    return () => listener.remove();
  }, [location, scrollToEnd]);

  const isNewMessage = (rows.findLast(isOfOthers)?.post.createAt ?? 0) > seenUntil;
  return { onOffset, scrollToEnd, isFar: distance === 'far', isNewMessage };
}

/** Includes what only the user sees, such as the answer to a card's button. */
export const isOfOthers = ({ post, currentUser }: PostRow) =>
  isPostEphemeral(post) || (isOnServer(post) && (post.userId !== currentUser?.id || isFromWebhook(post)));
