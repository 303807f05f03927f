/** Drafts. A channel has one with the root id "", and each of its threads has one. */
import { type Observable, of } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import type { DraftModel } from '@/database/models/draft';
import { notIn, notOn, sortBy, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';

const { CHANNEL, DRAFT } = VL_TABLES.SERVER;

export const queryDraft = (database: Database, channelId: string, rootId = '') =>
  database.get<DraftModel>(DRAFT).query(where('channel_id', channelId), where('root_id', rootId));

export const getDraft = async (database: Database, channelId: string, rootId = ''): Promise<DraftModel | undefined> => {
  const [draft] = await queryDraft(database, channelId, rootId).fetch();
  return draft;
};

/**
 * Emits the first draft, and again after each change to it.
 * @public
 */
export const observeFirstDraft = ([draft]: readonly DraftModel[]): Observable<DraftModel | undefined> =>
  draft?.observe() ?? of(undefined);

/** The paths of attachments of drafts that aren't uploaded yet: this device has the only copies. */
export async function getUnsentFiles(database: Database): Promise<string[]> {
  const drafts = await database.get<DraftModel>(DRAFT).query().fetch();
  const files = drafts.flatMap((draft) => draft.files ?? []);
  return files.flatMap(({ id, localPath }) => (id || !localPath ? [] : localPath));
}

/**
 * All drafts but those of other teams, last changed first. Drafts in archived channels must stay within reach, and so
 * must drafts whose channel is no longer stored: its team isn't known, so they are listed in every team.
 */
export const queryDraftsForTeam = (database: Database, teamId: string) =>
  database
    .get<DraftModel>(DRAFT)
    .query(notOn(CHANNEL, where('team_id', notIn([teamId, '']))), sortBy('update_at', 'desc')); // direct messages have no team

export const observeDraftsForTeam = (database: Database, teamId: string): Observable<DraftModel[]> =>
  queryDraftsForTeam(database, teamId).observeWithColumns(['update_at']);

export const observeDraftCount = (database: Database, teamId: string): Observable<number> =>
  queryDraftsForTeam(database, teamId).observeCount();
