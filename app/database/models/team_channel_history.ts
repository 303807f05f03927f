import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { json, modelOf } from '@/database/objects/model_of';
import { TeamChannelHistorySchema } from '@/database/schema/server';
import { parsedAs } from './parsed_as';
import type { TeamModel } from './team';

const { TEAM } = VL_TABLES.SERVER;

export class TeamChannelHistoryModel extends modelOf(TeamChannelHistorySchema, {
  /** Ids of the last visited channels, newest first. "GlobalThreads" stands for the threads screen. */
  channelIds: json('channel_ids', parsedAs<string[]>),
}) {
  static override associations: Associations = {
    [TEAM]: belongsTo('id'),
  };

  get team() {
    return this.relation<TeamModel>(TEAM, 'id');
  }
}
