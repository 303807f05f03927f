import { combineLatest, distinctUntilChanged, map } from 'rxjs';
import type { Database } from '@/database/objects/database';
import { isTypeDMorGM } from '@/utils/channel/channel';
import { defaultPushLevel } from '@/utils/channel/channel_notifications';
import { getNotificationProps } from '@/utils/user/user';
import { observeChannel } from './channel';
import { observeHasGMasDMFeature } from './config';
import { observeCurrentUser } from './user';

/** Whether every message of the channel notifies like a direct message. */
export const observeNotifiesAsDirect = (database: Database, channelId: string) =>
  combineLatest([observeChannel(database, channelId), observeHasGMasDMFeature(database)]).pipe(
    map(([channel, hasGMasDMFeature]) => hasGMasDMFeature && isTypeDMorGM(channel?.type)),
    distinctUntilChanged(),
  );

/** The push notification level that applies while the channel has no setting of its own. */
export const observeDefaultPushLevel = (database: Database, channelId: string) =>
  combineLatest([observeCurrentUser(database), observeNotifiesAsDirect(database, channelId)]).pipe(
    map(([user, isDirect]) => defaultPushLevel(getNotificationProps(user).push, { isDirect })),
    distinctUntilChanged(),
  );
