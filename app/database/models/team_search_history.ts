/*
 * Remembers a search made in a team, as the term and the form of it to display, and leads to that
 * team.
 */
import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf, text } from '@/database/objects/model_of';
import { TeamSearchHistorySchema } from '@/database/schema/server';
import type { TeamModel } from './team';

const { TEAM } = VL_TABLES.SERVER;

/**
 * `term` is read through `text`, while `displayTerm` is mapped straight to its column.
 */
export class TeamSearchHistoryModel extends modelOf(TeamSearchHistorySchema, {
  createdAt: 'created_at',
  displayTerm: 'display_term',
  teamId: 'team_id',
  term: text('term'),
}) {
  static override associations: Associations = {
    [TEAM]: belongsTo('team_id'),
  };

  get team() {
    return this.relation<TeamModel>(TEAM, 'team_id');
  }
}
