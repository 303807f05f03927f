/**
 * Finds the text field that shows a draft. After sending, that may be another one than before, because the composer was
 * closed and opened again.
 */
import { useEffect, useLayoutEffect, useRef } from 'react';
import { joinTexts } from '@/actions/local/draft';
import { Events } from '@/constants';
import type { DraftPlace } from '@/types/draft';
import { DeviceEvents } from '@/utils/device_events';
import type { DraftText } from './draft_text';
import { followCommand } from './running_commands';

const openTexts = new Map<DraftText, DraftPlace>();

/** Changes the text in the field that shows the draft. Does nothing if the draft isn't open. */
export function updateOpenText(draft: DraftPlace, change: (text: string) => string): void {
  for (const [text, place] of openTexts) if (isSamePlace(place, draft)) text.updateValue(change);
}

/**
 * Makes the text available to `updateOpenText`, tells a running command of its changes, and adds replies that come back
 * to the draft. Returns the function that ends this.
 */
export function registerOpenText(place: DraftPlace, text: DraftText): () => void {
  openTexts.set(text, place);
  const returning = DeviceEvents.addListener(Events.REPLY_RETURNED, (draft, reply) => {
    if (isSamePlace(place, draft)) text.updateValue((typed) => joinTexts(reply, typed));
  });
  const unfollow = text.subscribe(() => followCommand(place, text.state.value));
  return () => {
    unfollow();
    returning.remove();
    openTexts.delete(text);
  };
}

/**
 * Registers a composer's text as soon as it is drawn, since what was sent before may end before it is painted. Ends that
 * in an effect of the other kind: React also ends a layout effect when another screen covers this one.
 */
export function useOpenText(place: DraftPlace, text: DraftText): void {
  const end = useRef<() => void>(undefined);
  useLayoutEffect(() => {
    end.current ??= registerOpenText(place, text);
  }, [place, text]);
  useEffect(() => {
    end.current ??= registerOpenText(place, text); // a hot reload ends and begins all effects
    return () => {
      end.current?.();
      end.current = undefined;
    };
  }, [place, text]);
}

export const isSamePlace = (one: DraftPlace, other: DraftPlace) =>
  one.serverUrl === other.serverUrl && one.channelId === other.channelId && one.rootId === other.rootId;
