import type { IntlShape } from 'react-intl';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getChannelById } from '@/database/queries/channel';
import { getCurrentTeamId } from '@/database/queries/system';
import type { AppBinding, AppContext } from '@/types/app';

/** Where a command is typed, and the language for its messages. */
export interface CommandPlace {
  serverUrl: string;
  intl: IntlShape;
  channelId: string;
  teamId: string;
  /** Empty outside a thread. */
  rootId: string;
}

/** Gives undefined after a logout. */
export const databaseOf = ({ serverUrl }: CommandPlace) =>
  DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;

/** The context of a call, which tells the app where the command was typed. */
export async function getAppContext(place: CommandPlace, { app_id, location }: AppBinding): Promise<AppContext> {
  const context = { app_id, location, root_id: place.rootId };
  const database = databaseOf(place);
  const channel = database && (await getChannelById(database, place.channelId));
  if (!channel) return context;
  return { ...context, channel_id: channel.id, team_id: channel.teamId || (await getCurrentTeamId(database)) };
}
