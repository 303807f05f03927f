import { useEffect, useEffectEvent } from 'react';
import { distinctUntilChanged, map, skip } from 'rxjs';
import type { ChannelModel } from '@/database/models/channel';
import { observeChannel } from '@/database/queries/channel';
import { mergeNavigationOptions } from '@/navigation/navigation';
import { emptyFunction } from '@/utils/general';
import { useDatabase } from './database_context';

/**
 * Renames the channel under a screen's title when it gets another name meanwhile. `toText` makes the subtitle with which
 * the screen was opened, by default the bare name.
 */
export function useChannelSubtitle(
  componentId: string,
  channelId = '',
  toText = (channel: ChannelModel) => channel.displayName,
): void {
  const database = useDatabase();
  const toSubtitle = useEffectEvent(toText);
  useEffect(() => {
    const subscription = observeChannel(database, channelId)
      .pipe(
        map((channel) => channel && toSubtitle(channel)),
        distinctUntilChanged(),
        skip(1),
      )
      .subscribe({
        next: (text) => text && mergeNavigationOptions(componentId, { topBar: { subtitle: { text } } }),
        error: emptyFunction, // as at a logout
      });
    return () => subscription.unsubscribe();
  }, [database, componentId, channelId]);
}
