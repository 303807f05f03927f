/*
 * Turns groups received from the server, and the links that tie groups to a channel, a team or a
 * user, into rows of the local database. Groups go through `handleRecords`, matched by id. Each
 * link handler fetches the stored links of one owner and passes them, with a raw builder and a
 * transformer, to `replaceLinks`, which works out what to add and what to delete. The transformers
 * copy raw fields into rows, and the delete functions remove one link by id in a write of their
 * own.
 */
import { VL_TABLES } from '@/constants/database';
import type { GroupModel } from '@/database/models/group';
import type { GroupChannelModel } from '@/database/models/group_channel';
import type { GroupMembershipModel } from '@/database/models/group_membership';
import type { GroupTeamModel } from '@/database/models/group_team';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import {
  generateGroupAssociationId,
  queryGroupChannelForChannel,
  queryGroupMembershipForMember,
  queryGroupTeamForTeam,
} from '@/database/queries/group';
import type { ApiGroup } from '@/types/group';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { getRawRecordPairs, getUniqueRawsBy, type Transformer, transformerOf } from './records';

const { SERVER } = VL_TABLES;

interface HandleGroups {
  groups: ApiGroup[] | undefined;
  prepareRecordsOnly: boolean;
}

/** `groups` are all groups of one channel, team or user. Its links to other groups are deleted. */
interface HandleLinks {
  groups: Pick<ApiGroup, 'id'>[] | undefined;
  prepareRecordsOnly: boolean;
}

/** Resolves to the rows of all groups, also of unchanged ones, since searches show them. */
export async function handleGroups(operator: BaseDataOperator, options: HandleGroups): Promise<GroupModel[]> {
  const { groups, prepareRecordsOnly } = options;
  if (isEmptyInput(groups, 'groups', 'handleGroups method')) return [];
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformGroupRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: groups, key: 'id' }),
      // Answering true for unchanged groups as well is what brings their rows into the result, at
      // the cost of an update for each.
      shouldUpdate: () => true,
      prepareRecordsOnly,
    },
    'handleGroups',
  );
}

/**
 * Only this channel's links are fetched, so the comparison in `replaceLinks` can't delete those of
 * another channel. Unlike `handleGroups`, it doesn't turn away an empty list, which here means
 * that the channel has no groups left.
 */
export async function handleGroupChannelsForChannel(
  operator: BaseDataOperator,
  { channelId, ...options }: HandleLinks & { channelId: string },
): Promise<GroupChannelModel[]> {
  const stored = await queryGroupChannelForChannel(operator.database, channelId).fetch();
  // Binds the channel's id, so that `replaceLinks` has to deal with group ids alone.
  const toRaw = (group_id: string) => ({ group_id, channel_id: channelId });
  const links = { ...options, stored, toRaw, transformer: transformGroupChannelRecord };
  return replaceLinks(operator, links, 'handleGroupChannelsForChannel');
}

export async function handleGroupTeamsForTeam(
  operator: BaseDataOperator,
  { teamId, ...options }: HandleLinks & { teamId: string },
): Promise<GroupTeamModel[]> {
  const stored = await queryGroupTeamForTeam(operator.database, teamId).fetch();
  const toRaw = (group_id: string) => ({ group_id, team_id: teamId });
  const links = { ...options, stored, toRaw, transformer: transformGroupTeamRecord };
  return replaceLinks(operator, links, 'handleGroupTeamsForTeam');
}

export async function handleGroupMembershipsForMember(
  operator: BaseDataOperator,
  { userId, ...options }: HandleLinks & { userId: string },
): Promise<GroupMembershipModel[]> {
  const stored = await queryGroupMembershipForMember(operator.database, userId).fetch();
  const toRaw = (group_id: string) => ({ group_id, user_id: userId });
  const links = { ...options, stored, toRaw, transformer: transformGroupMembershipRecord };
  return replaceLinks(operator, links, 'handleGroupMembershipsForMember');
}

/**
 * Holds what differs between the three kinds of link. `Raw` ties the result of `toRaw` to the
 * input of `transformer`, so pairing a builder with the wrong transformer fails to compile.
 */
interface Links<M extends Model, Raw> extends HandleLinks {
  /**
   * Must hold all links of the one owner: a link left out here is taken for a new one and created
   * again.
   */
  stored: M[];
  toRaw: (groupId: string) => Raw;
  transformer: Transformer<M, Raw>;
}

/**
 * Compares by group id alone. With stored links to groups a and b, and b and c wanted, it creates
 * a link to c, deletes the one to a and leaves the one to b untouched.
 */
async function replaceLinks<M extends Model & { groupId: string }, Raw>(
  operator: BaseDataOperator,
  { stored, groups, toRaw, transformer, prepareRecordsOnly }: Links<M, Raw>,
  description: string,
): Promise<M[]> {
  // `new Set(undefined)` is an empty set, so a missing list acts like an empty one: all stored
  // links of the owner are deleted. The set also reduces a group that is listed twice to one link.
  const wanted = new Set(groups?.map(({ id }) => id));
  const known = new Set(stored.map(({ groupId }) => groupId));
  const added = [...wanted].filter((groupId) => !known.has(groupId)).map(toRaw);
  const models = operator.prepareRecords({
    createRaws: getRawRecordPairs(added),
    deleteRaws: stored.filter(({ groupId }) => !wanted.has(groupId)),
    transformer,
  });
  // A caller that asks for preparation only has to batch the returned models itself, since nothing
  // else here writes them.
  if (!prepareRecordsOnly) await operator.batchRecords(models, description);
  return models;
}

interface RawLink {
  /** When it is missing, it is made of `group_id` and the id of the channel, team or user. */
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

export const transformGroupRecord = transformerOf<GroupModel, ApiGroup>(SERVER.GROUP, (group, raw) => {
  group.name = raw.name;
  group.displayName = raw.display_name;
  group.source = raw.source;
  // A missing remote id is stored as an empty string and a missing member count as 0. An update
  // that lacks them therefore replaces the stored values instead of keeping them.
  group.remoteId = raw.remote_id ?? '';
  group.memberCount = raw.member_count || 0;
});

export const transformGroupChannelRecord = transformerOf<GroupChannelModel, RawGroupChannel>(
  SERVER.GROUP_CHANNEL,
  (link, raw) => {
    const { id, group_id, channel_id } = raw;
    // Links from `replaceLinks` come without an id, so theirs is made here. `||` treats an empty
    // id as missing too.
    link.id = id || generateGroupAssociationId(group_id, channel_id);
    link.groupId = group_id;
    link.channelId = channel_id;
  },
);

export const transformGroupTeamRecord = transformerOf<GroupTeamModel, RawGroupTeam>(SERVER.GROUP_TEAM, (link, raw) => {
  const { id, group_id, team_id } = raw;
  link.id = id || generateGroupAssociationId(group_id, team_id);
  link.groupId = group_id;
  link.teamId = team_id;
});

export const transformGroupMembershipRecord = transformerOf<GroupMembershipModel, RawGroupMembership>(
  SERVER.GROUP_MEMBERSHIP,
  (link, raw) => {
    const { id, group_id, user_id } = raw;
    link.id = id || generateGroupAssociationId(group_id, user_id);
    link.groupId = group_id;
    link.userId = user_id;
  },
);

/** @public */
export const deleteGroupChannelById = (database: Database, id: string) =>
  deleteLink(database, SERVER.GROUP_CHANNEL, id);
/**
 * `deleteLink` is a constant declared further down. That works because it is read only when this
 * function is called, after the module has loaded.
 */
export const deleteGroupTeamById = (database: Database, id: string) => deleteLink(database, SERVER.GROUP_TEAM, id);
export const deleteGroupMembershipById = (database: Database, id: string) =>
  deleteLink(database, SERVER.GROUP_MEMBERSHIP, id);

/** Rejects when there is no such link. */
const deleteLink = (database: Database, table: string, id: string): Promise<void> =>
  database.write(async () => (await database.get(table).find(id)).destroyPermanently(), `delete from ${table}`);
