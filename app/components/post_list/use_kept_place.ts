import { isRecent } from '@platform/device/clock';
import { addSplitViewListener } from '@platform/device/split_view';
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect } from 'react';
import type { ReverseListHandle } from '@/components/list/ReverseList';

interface KeptPlace {
  /** Empty for a list that stays where it is. */
  channelId: string;
  /** The key of the uppermost post on screen. Undefined at the newest end. */
  topKey?: string;
}

/** After so many milliseconds the list that takes over is there. */
export const PLACE_KEPT_MS = 5000;

let kept: (KeptPlace & { at: number }) | undefined;

/**
 * Keeps the place of somebody who reads old messages when the window becomes a tablet's or a phone's: a channel then
 * goes to another screen, whose list would begin with the newest ones.
 */
export function useKeptPlace(list: RefObject<ReverseListHandle | null>, { channelId, topKey }: KeptPlace): void {
  useLayoutEffect(() => {
    if (kept?.channelId !== channelId || !kept.topKey || !isRecent(kept.at, PLACE_KEPT_MS)) return;
    list.current?.scrollToKey(kept.topKey, { block: 'start' });
  }, [list, channelId]);

  const keep = useEffectEvent(() => {
    if (channelId) kept = { channelId, topKey, at: Date.now() };
  });
  useEffect(() => {
    const subscription = addSplitViewListener(() => keep());
    return () => subscription.remove();
  }, []);
}
