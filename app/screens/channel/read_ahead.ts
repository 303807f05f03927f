import { DeviceEventEmitter } from 'react-native';
import { merge, takeUntil, timer } from 'rxjs';
import { observeComposerSettings, observeDraftExtras } from '@/components/composer/observe_composer';
import { observeChannelHistory } from '@/components/post_list/channel_history';
import { Events } from '@/constants';
import type { Database } from '@/database/objects/database';
import { observeMyChannel } from '@/database/queries/channel';
import { observeWritingAccess } from '@/database/queries/writing_access';
import { emptyFunction } from '@/utils/general';

/** The channel's screen has taken the streams over by then, in milliseconds. */
const HAND_OVER = 2000;

/**
 * Begins to read a channel when a switch to it begins. Streams of the store are shared, so that the screen finds them
 * filled, and doesn't wait for one answer of the database after another.
 */
export const readAheadOfSwitches = (database: Database) =>
  DeviceEventEmitter.addListener(Events.CHANNEL_SWITCH, (_: boolean, channelId?: string) => {
    if (!channelId) return;
    merge(
      observeChannelHistory(database, channelId),
      observeMyChannel(database, channelId),
      observeDraftExtras(database, channelId, ''),
      observeWritingAccess(database, channelId),
      observeComposerSettings(database, channelId),
    )
      .pipe(takeUntil(timer(HAND_OVER)))
      .subscribe({ error: emptyFunction }); // the screen meets the same, and tells of it
  });
