import { merge, type Subscription, takeWhile, tap } from 'rxjs';
import { observeComposerSettings, observeDraftExtras } from '@/components/composer/observe_composer';
import { observeChannelHistory } from '@/components/post_list/channel_history';
import { General } from '@/constants';
import type { Database } from '@/database/objects/database';
import { observeMyChannel } from '@/database/queries/channel';
import { observeWritingAccess } from '@/database/queries/writing_access';

/**
 * Whoever has scrolled back further than so many posts leaves too much behind to keep it. A channel opens with fewer,
 * however many are unread.
 */
const MOST_KEPT = 6 * General.POST_CHUNK_SIZE;

let kept: Subscription | undefined;

/**
 * Starts reading what a channel's screen shows, and resolves when its posts are there. The streams are shared, so the
 * screen finds their values ready instead of waiting for one query after another. They stay until another channel opens:
 * one often looks at the list for a moment and comes back.
 */
export const readChannelAhead = (database: Database, channelId: string) =>
  new Promise<void>((resolve) => {
    const former = kept;
    kept = merge(
      observeChannelHistory(database, channelId).pipe(
        tap(() => resolve()),
        takeWhile(({ content }) => content.posts.length <= MOST_KEPT),
      ),
      observeMyChannel(database, channelId),
      observeDraftExtras(database, channelId, ''),
      observeWritingAccess(database, channelId),
      observeComposerSettings(database, channelId),
    ).subscribe({ error: () => resolve() }); // the channel's screen gets the same error, and shows it
    former?.unsubscribe();
  });
