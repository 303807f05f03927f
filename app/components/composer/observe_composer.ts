/*
 * Turns database queries into the two streams a composer needs: what its draft holds besides text,
 * and the settings of its channel and server. The settings come as one object that is emitted anew
 * when one of its sources emits. Values taken from larger records pass through
 * `distinctUntilChanged`, so unrelated changes to a channel don't reach the composer.
 */
import { combineLatest, distinctUntilChanged, map, type Observable, type ObservedValueOf } from 'rxjs';
import { MAX_MESSAGE_LENGTH_FALLBACK } from '@/constants/post_draft';
import type { Database } from '@/database/objects/database';
import { observeChannel, observeChannelInfo } from '@/database/queries/channel';
import {
  observeCanUploadFiles,
  observeConfigBooleanValue,
  observeConfigIntValue,
  observeMaxFileCount,
} from '@/database/queries/config';
import { queryDraft } from '@/database/queries/draft';
import { observePriorityOffer } from '@/database/queries/post';
import { observeCurrentUserId } from '@/database/queries/system';
import type { ApiFileInfo } from '@/types/file';
import type { ApiPostPriority } from '@/types/post';

/** What a draft contains besides its text. */
export interface DraftExtras {
  files: readonly ApiFileInfo[];
  /** What was chosen. The server may not offer it any more. */
  chosenPriority?: ApiPostPriority;
}

/**
 * Derived from the function below, so a setting added there appears here by itself.
 */
export type ComposerSettings = ObservedValueOf<ReturnType<typeof observeComposerSettings>>;

/**
 * Names the columns because a plain query result is emitted again only when records come or go,
 * not when one changes. Text isn't among them, so saving what is typed emits nothing here. Without
 * a draft, there are no files and no chosen priority.
 */
export const observeDraftExtras = (database: Database, channelId: string, rootId: string): Observable<DraftExtras> =>
  queryDraft(database, channelId, rootId)
    .observeWithColumns(['files', 'metadata'])
    .pipe(map(([draft]) => ({ files: draft?.files ?? [], chosenPriority: draft?.metadata?.priority })));

/**
 * `tellsOfTyping` needs fewer members than the limit: with a limit of 1000, a channel of 999 tells
 * and one of 1000 doesn't. A channel without stored info counts as having 0 members.
 */
export function observeComposerSettings(database: Database, channelId: string) {
  const channel = observeChannel(database, channelId);
  // `combineLatest` emits nothing until each source has emitted once, so a source that stays
  // silent would hold back all the settings.
  return combineLatest({
    currentUserId: observeCurrentUserId(database),
    channelType: channel.pipe(
      map((stored) => stored?.type),
      distinctUntilChanged(),
    ),
    channelDisplayName: channel.pipe(
      map((stored) => stored?.displayName ?? ''),
      distinctUntilChanged(),
    ),
    maxMessageLength: observeConfigIntValue(database, 'MaxPostSize', MAX_MESSAGE_LENGTH_FALLBACK),
    canUploadFiles: observeCanUploadFiles(database),
    maxFileCount: observeMaxFileCount(database),
    priorityOffer: observePriorityOffer(database),
    tellsOfTyping: observeTellsOfTyping(database, channelId),
    msBetweenTypingEvents: observeConfigIntValue(database, 'TimeBetweenUserTypingUpdatesMilliseconds'),
  });
}

/** Observes whether to tell others that the user is typing. Channels with too many members don't. */
const observeTellsOfTyping = (database: Database, channelId: string) =>
  combineLatest([
    observeConfigBooleanValue(database, 'EnableUserTypingMessages'),
    observeConfigIntValue(database, 'MaxNotificationsPerChannel'),
    observeChannelInfo(database, channelId),
  ]).pipe(
    map(([isEnabled, limit, info]) => isEnabled && (info?.memberCount ?? 0) < limit),
    distinctUntilChanged(),
  );
