import { merge, takeUntil, tap, timer } from 'rxjs';
import { observeComposerSettings, observeDraftExtras } from '@/components/composer/observe_composer';
import { observeChannelHistory } from '@/components/post_list/channel_history';
import type { Database } from '@/database/objects/database';
import { observeMyChannel } from '@/database/queries/channel';
import { observeWritingAccess } from '@/database/queries/writing_access';

/** The channel's screen has taken the streams over by then, in milliseconds. */
const HAND_OVER = 2000;

/**
 * Reads what a channel's screen shows, and ends when its posts are there. Streams of the store are shared, so that the
 * screen finds them filled, and doesn't wait for one answer of the database after another.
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
      .subscribe({ error: () => resolve() }); // the screen meets the same, and tells of it
  });
