import { map, of, switchMap } from 'rxjs';
import type { Database } from '@/database/objects/database';
import { observeChannel } from '@/database/queries/channel';
import { observeTeam } from '@/database/queries/team';
import { t } from '@/i18n/messages';

export const COPY_LINK = { id: t('channel_info.copy_link'), defaultMessage: 'Copy Link' };

/** Observes the channel's link without the server's address. Emits "" while channel or team aren't in the database. */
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
