import { General } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { ChannelModel } from '@/database/models/channel';
import type { ChannelMembershipModel } from '@/database/models/channel_membership';
import type { UserModel } from '@/database/models/user';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { getTeammateNameDisplay, queryUsersById } from '@/database/queries/user';
import type { ApiUser } from '@/types/user';
import { displayGroupMessageName, displayUsername, getUserIdFromChannelName } from '@/utils/user/user';

const { DM_CHANNEL } = General;

/**
 * Returns a function that names a direct or group message after its members, without the current user. It gives "" for
 * a channel without any of `users`. Their names come from `users`, and those of a group's other members from the store.
 */
export async function channelNaming(
  database: Database,
  currentUser: UserModel,
  { channels, users }: { channels: ChannelModel[]; users: (UserModel | ApiUser)[] },
): Promise<(channel: ChannelModel) => string> {
  const { id: userId, locale } = currentUser;
  const setting = await getTeammateNameDisplay(database);
  const groups = await getGroupMembers(database, channels);
  const stored = byId(await queryUsersById(database, [...groups.values()].flat()).fetch());
  const given = byId(users);

  return ({ id, name, type }) => {
    if (type === DM_CHANNEL) {
      return displayUsername(given.get(getUserIdFromChannelName(userId, name)), {
        locale,
        teammateNameDisplay: setting,
        useFallbackUsername: false,
      });
    }
    const memberIds = groups.get(id) ?? [];
    if (!memberIds.some((memberId) => given.has(memberId))) return '';
    const members = memberIds.flatMap((memberId) => given.get(memberId) ?? stored.get(memberId) ?? []);
    return displayGroupMessageName(members, { locale, teammateNameDisplay: setting, excludeUserId: userId });
  };
}

/** The ids of all users whose names the channels' names may contain. */
export async function getNamedUserIds(database: Database, userId: string, channels: ChannelModel[]): Promise<string[]> {
  const direct = channels.filter(({ type }) => type === DM_CHANNEL);
  const groups = await getGroupMembers(database, channels);
  return [...direct.map(({ name }) => getUserIdFromChannelName(userId, name)), ...[...groups.values()].flat()];
}

/** The members' ids of group messages, by channel id. */
async function getGroupMembers(database: Database, channels: ChannelModel[]): Promise<Map<string, string[]>> {
  const groupIds = channels.filter(({ type }) => type !== DM_CHANNEL).map(({ id }) => id);
  const memberships = await database
    .get<ChannelMembershipModel>(VL_TABLES.SERVER.CHANNEL_MEMBERSHIP)
    .query(where('channel_id', oneOf(groupIds)))
    .fetch();
  const members = new Map(groupIds.map((id) => [id, [] as string[]]));
  for (const { channelId, userId } of memberships) members.get(channelId)?.push(userId);
  return members;
}

const byId = <U extends { id: string }>(users: readonly U[]) => new Map(users.map((user) => [user.id, user]));
