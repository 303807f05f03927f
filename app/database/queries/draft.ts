/** Drafts. A channel has one with the root id "", and each of its threads has one. */
import type { Observable } from 'rxjs';
import { General } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { DraftModel } from '@/database/models/draft';
import { on, oneOf, or, sortBy, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';

const { CHANNEL, DRAFT } = VL_TABLES.SERVER;

export const queryDraft = (database: Database, channelId: string, rootId = '') =>
  database.get<DraftModel>(DRAFT).query(where('channel_id', channelId), where('root_id', rootId));

export const getDraft = async (database: Database, channelId: string, rootId = ''): Promise<DraftModel | undefined> => {
  const [draft] = await queryDraft(database, channelId, rootId).fetch();
  return draft;
};

/** The paths of the files in drafts that the server doesn't have yet. The device has their only copies. */
export async function getUnsentFiles(database: Database): Promise<string[]> {
  const drafts = await database.get<DraftModel>(DRAFT).query().fetch();
  const files = drafts.flatMap((draft) => draft.files ?? []);
  return files.flatMap(({ id, localPath }) => (id || !localPath ? [] : localPath));
}

/** The drafts of a team's channels and of all direct and group messages, last changed first. */
export const queryDraftsForTeam = (database: Database, teamId: string) =>
  database
    .get<DraftModel>(DRAFT)
    .query(
      on(
        CHANNEL,
        where('delete_at', 0),
        or(where('team_id', teamId), where('type', oneOf([General.DM_CHANNEL, General.GM_CHANNEL]))),
      ),
      sortBy('update_at', 'desc'),
    );

export const observeDraftsForTeam = (database: Database, teamId: string): Observable<DraftModel[]> =>
  queryDraftsForTeam(database, teamId).observeWithColumns(['update_at']);

export const observeDraftCount = (database: Database, teamId: string): Observable<number> =>
  queryDraftsForTeam(database, teamId).observeCount();
