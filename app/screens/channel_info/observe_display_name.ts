/*
 * Emits a channel's display name, or '' while there is no channel, and stays quiet when only other
 * fields change.
 */
import { distinctUntilChanged, map } from 'rxjs';
import type { Database } from '@/database/objects/database';
import { observeChannel } from '@/database/queries/channel';

export const observeDisplayName = (database: Database, channelId: string) =>
  observeChannel(database, channelId).pipe(
    map((channel) => channel?.displayName ?? ''),
    distinctUntilChanged(),
  );
