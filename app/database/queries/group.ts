/** Groups of users that are mentioned as one, and their links to channels, teams and users. */
import { VL_TABLES } from '@/constants/database';
import type { GroupModel } from '@/database/models/group';
import type { GroupChannelModel } from '@/database/models/group_channel';
import type { GroupMembershipModel } from '@/database/models/group_membership';
import type { GroupTeamModel } from '@/database/models/group_team';
import { like, on, oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { sanitizeLikeString } from '@/utils/text/search_pattern';

const { GROUP, GROUP_CHANNEL, GROUP_MEMBERSHIP, GROUP_TEAM } = VL_TABLES.SERVER;

/** The id of the row that links a group to a channel, a team or a user. */
export const generateGroupAssociationId = (groupId: string, otherId: string) => `${groupId}-${otherId}`;

/**
 * The percent signs let the term match anywhere in the name, so "ev" finds "devs".
 */
export const queryGroupsByName = (database: Database, term: string) =>
  database.get<GroupModel>(GROUP).query(where('name', like(`%${sanitizeLikeString(term)}%`)));

/**
 * Narrows the search by name: a group must match the term and also have a row that links it to
 * this team.
 */
export const queryGroupsByNameInTeam = (database: Database, term: string, teamId: string) =>
  queryGroupsByName(database, term).extend(on(GROUP_TEAM, where('team_id', teamId)));

/**
 * Needs a link to the channel itself. A group that is linked only to the channel's team isn't
 * found.
 */
export const queryGroupsByNameInChannel = (database: Database, term: string, channelId: string) =>
  queryGroupsByName(database, term).extend(on(GROUP_CHANNEL, where('channel_id', channelId)));

/**
 * Takes whole names, unlike queryGroupsByName. A name without a group adds nothing to the result,
 * which countUsersFromMentions relies on, since it passes names of users and groups alike.
 */
export const queryGroupsByNames = (database: Database, names: string[]) =>
  database.get<GroupModel>(GROUP).query(where('name', oneOf(names)));

/**
 * Gives the rows that link groups to the channel, not the groups. For the groups themselves, see
 * queryGroupsByNameInChannel.
 */
export const queryGroupChannelForChannel = (database: Database, channelId: string) =>
  database.get<GroupChannelModel>(GROUP_CHANNEL).query(where('channel_id', channelId));

/**
 * Gives link rows too, here those of the team; links to its channels are in another table.
 */
export const queryGroupTeamForTeam = (database: Database, teamId: string) =>
  database.get<GroupTeamModel>(GROUP_TEAM).query(where('team_id', teamId));

/**
 * The link rows of one user, one for each stored membership.
 */
export const queryGroupMembershipForMember = (database: Database, userId: string) =>
  database.get<GroupMembershipModel>(GROUP_MEMBERSHIP).query(where('user_id', userId));
