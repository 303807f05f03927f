/*
 * Finds the names to show for the channels of a list of posts. The posts are reduced to their
 * distinct channel ids, `readLine` makes one line for each from the database, and the result is a
 * map for lookup by id.
 */
import { useMemo } from 'react';
import type { Observable } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import type { ChannelModel } from '@/database/models/channel';
import type { PostModel } from '@/database/models/post';
import type { TeamModel } from '@/database/models/team';
import type { Database } from '@/database/objects/database';
import { deriveEach, type Get } from '@/database/objects/derive';
import { recordById } from '@/database/objects/lookups';
import { useRows } from '@/hooks/use_rows';
import { pluckUnique } from '@/utils/values';

export interface ChannelLine {
  channelId: string;
  channelName: string;
  /** Undefined for a direct or group message. */
  teamName?: string;
}

/** Returns the channels and teams of the posts, by channel id. Channels that aren't in the database are left out. */
export function useChannelLines(posts: readonly PostModel[]): ReadonlyMap<string, ChannelLine> {
  const channelIds = useMemo(() => pluckUnique('channelId')(posts), [posts]);
  const lines = useRows(channelIds, observeLines);
  // As long as there are no rows `lines` is undefined, and `new Map(undefined)` is simply empty.
  return useMemo(() => new Map(lines?.map((line) => [line.channelId, line])), [lines]);
}

/**
 * Defined outside the hook, so that it is the same function at each render.
 */
const observeLines = (database: Database, lists: Observable<readonly string[]>) =>
  deriveEach(database, lists, readLine);

const CHANNELS = recordById<ChannelModel>(VL_TABLES.SERVER.CHANNEL);
const TEAMS = recordById<TeamModel>(VL_TABLES.SERVER.TEAM);

function readLine(channelId: string, get: Get): ChannelLine | undefined {
  const channel = get(CHANNELS, channelId);
  // A team that isn't found doesn't drop the line, which then has no `teamName`.
  const team = channel?.teamId ? get(TEAMS, channel.teamId) : undefined;
  return channel && { channelId, channelName: channel.displayName, teamName: team?.displayName };
}
