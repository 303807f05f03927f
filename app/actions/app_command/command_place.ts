import type { IntlShape } from 'react-intl';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getChannelById } from '@/database/queries/channel';
import { getCurrentTeamId } from '@/database/queries/system';
import type { AppBinding, AppContext } from '@/types/app';

/** Where a command is typed, and the language for its messages. */
export interface CommandPlace {
  serverUrl: string;
  intl: IntlShape;
  channelID: string;
  teamID: string;
  /** Empty outside a thread. */
  rootPostID: string;
}

/** Gives undefined after a logout. */
export const databaseOf = ({ serverUrl }: CommandPlace) =>
  DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;

/** The stored channel in which the command is typed. */
export async function getChannel(place: CommandPlace) {
  const database = databaseOf(place);
  return database && getChannelById(database, place.channelID);
}

/** The context of a call, which tells the app where the command was typed. */
export async function getAppContext(place: CommandPlace, { app_id, location }: AppBinding): Promise<AppContext> {
  const context = { app_id, location, root_id: place.rootPostID };
  const channel = await getChannel(place);
  if (!channel) return context;
  const team_id = channel.teamId || (await getCurrentTeamId(channel.database));
  return { ...context, channel_id: channel.id, team_id };
}
