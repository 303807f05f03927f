import { map, of, switchMap } from 'rxjs';
import type { Database } from '@/database/objects/database';
import { observeChannel } from '@/database/queries/channel';
import { observeTeam } from '@/database/queries/team';
import { t } from '@/i18n/messages';

export const COPY_LINK = { id: t('channel_info.copy_link'), defaultMessage: 'Copy Link' };

/**
 * Observes the part of the channel's link after the server's address. Emits "" while the channel or its team isn't in
 * the database.
 */
export const observeChannelPath = (database: Database, channelId: string) =>
  observeChannel(database, channelId).pipe(
    switchMap((channel) =>
      channel
        ? observeTeam(database, channel.teamId).pipe(
            map((team) => (team ? `/${team.name}/channels/${channel.name}` : '')),
          )
        : of(''),
    ),
  );
