import { merge, takeUntil, tap, timer } from 'rxjs';
import { observeComposerSettings, observeDraftExtras } from '@/components/composer/observe_composer';
import { observeChannelHistory } from '@/components/post_list/channel_history';
import type { Database } from '@/database/objects/database';
import { observeMyChannel } from '@/database/queries/channel';
import { observeWritingAccess } from '@/database/queries/writing_access';

/** Milliseconds after which the channel's screen has subscribed to these streams itself. */
const HAND_OVER = 2000;

/**
 * Starts reading what a channel's screen shows, and resolves when its posts are there. The streams are shared, so the
 * screen finds their values ready instead of waiting for one query after another.
 */
export const readAhead = (database: Database, channelId: string) =>
  new Promise<void>((resolve) => {
    merge(
      observeChannelHistory(database, channelId).pipe(tap(() => resolve())),
      observeMyChannel(database, channelId),
      observeDraftExtras(database, channelId, ''),
      observeWritingAccess(database, channelId),
      observeComposerSettings(database, channelId),
    )
      .pipe(takeUntil(timer(HAND_OVER)))
      .subscribe({ error: () => resolve() }); // the channel's screen gets the same error, and shows it
  });
