/*
 * Prepares the rows for groups and for their links to channels, teams and users. A group takes its
 * id from the raw record when it is new. The three links work alike: each uses the raw id or makes
 * one from the group's id and that of the other side, then stores both ids so that the link can be
 * looked up from either end.
 */
import { VL_TABLES } from '@/constants/database';
import type { GroupModel } from '@/database/models/group';
import type { GroupChannelModel } from '@/database/models/group_channel';
import type { GroupMembershipModel } from '@/database/models/group_membership';
import type { GroupTeamModel } from '@/database/models/group_team';
import { prepareBaseRecord, type TransformerArgs } from '@/database/operator/records';
import { generateGroupAssociationId } from '@/database/queries/group';
import type { ApiGroup } from '@/types/group';

const { SERVER } = VL_TABLES;

/**
 * What the three kinds of links share; each adds the id of its other side.
 */
interface RawLink {
  /** Made of the two others when there is none. */
  id?: string;
  group_id: string;
}

interface RawGroupChannel extends RawLink {
  channel_id: string;
}

interface RawGroupTeam extends RawLink {
  team_id: string;
}

interface RawGroupMembership extends RawLink {
  user_id: string;
}

export const transformGroupRecord = ({ database, value }: TransformerArgs<GroupModel, ApiGroup>): GroupModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.GROUP,
    value,
    fieldsMapper: (group) => {
      const { raw, record } = value;
      if (!record && raw.id) group.id = raw.id;
      group.name = raw.name;
      group.displayName = raw.display_name;
      group.source = raw.source;
      // A group without a remote id is stored with an empty string, not with null.
      group.remoteId = raw.remote_id ?? '';
      // Missing and null counts become 0, also over a stored count.
      group.memberCount = raw.member_count || 0;
    },
  });

export const transformGroupChannelRecord = ({
  database,
  value,
}: TransformerArgs<GroupChannelModel, RawGroupChannel>): GroupChannelModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.GROUP_CHANNEL,
    value,
    fieldsMapper: (link) => {
      const { id, group_id, channel_id } = value.raw;
      // An empty id is replaced like a missing one. The line runs for stored rows too, so it
      // relies on the id coming out as the one they already have. The group's id goes first, as in
      // the other links; a different order of arguments could make another id for the same pair.
      link.id = id || generateGroupAssociationId(group_id, channel_id);
      link.groupId = group_id;
      link.channelId = channel_id;
    },
  });

export const transformGroupTeamRecord = ({
  database,
  value,
}: TransformerArgs<GroupTeamModel, RawGroupTeam>): GroupTeamModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.GROUP_TEAM,
    value,
    fieldsMapper: (link) => {
      const { id, group_id, team_id } = value.raw;
      // Made in the same way as for a channel, with the team's id in second place.
      link.id = id || generateGroupAssociationId(group_id, team_id);
      link.groupId = group_id;
      link.teamId = team_id;
    },
  });

export const transformGroupMembershipRecord = ({
  database,
  value,
}: TransformerArgs<GroupMembershipModel, RawGroupMembership>): GroupMembershipModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.GROUP_MEMBERSHIP,
    value,
    fieldsMapper: (link) => {
      const { id, group_id, user_id } = value.raw;
      // The user's id takes the second place here.
      link.id = id || generateGroupAssociationId(group_id, user_id);
      link.groupId = group_id;
      link.userId = user_id;
    },
  });
