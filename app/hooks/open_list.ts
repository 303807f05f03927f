import { isRecent } from '@platform/device/clock';
import { addSplitViewListener } from '@platform/device/split_view';
import { useTab } from '@platform/navigation/Tabs';
import { createContext, useEffect, useState } from 'react';
import { PLACE_KEPT_MS } from '@/components/post_list/use_kept_place';
import { OpenList, OpenLists } from '@/state/open_lists';
import { useServerUrl } from './server_context';

/** The list around a row. Rows outside of one share what they keep. */
export const OpenListContext = createContext(new OpenList());

/**
 * Keeps for a list what its rows would lose, as long as it is open; pass it on by `OpenListContext`. `name` stands for its
 * screen and conversation. Give it the `items` from which some may go though they still exist, as from saved messages.
 */
export function useOpenList(
  name: string,
  holds: Partial<Pick<OpenList, 'holdsFile' | 'holdsPost'>>,
  items?: readonly object[],
): OpenList {
  const key = `${useServerUrl()} ${name}`;
  const [list] = useState(() => OpenLists.find(key));
  const { isFocused } = useTab();
  useEffect(() => {
    Object.assign(list, holds);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: `holds` tells what is still in `items`.
  useEffect(() => OpenLists.noteLoss(), [items]);
  useEffect(() => OpenLists.setAside(list, !isFocused), [list, isFocused]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another conversation has another list.
  useEffect(() => {
    OpenLists.enter(key, list);
    let turnedAt = 0;
    const turning = addSplitViewListener(() => {
      turnedAt = Date.now();
    });
    const leave = () => OpenLists.leave(key, list);
    return () => {
      turning.remove();
      // Another screen takes over when a phone becomes a tablet.
      if (isRecent(turnedAt, PLACE_KEPT_MS)) setTimeout(leave, PLACE_KEPT_MS);
      else leave();
    };
  }, []);
  return list;
}
