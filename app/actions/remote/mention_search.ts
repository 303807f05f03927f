import { getNetworkState } from '@platform/device/network_state';
import { attemptLocally } from '@/actions/attempt';
import type { GroupModel } from '@/database/models/group';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import { getUsersFromDMSorted, queryUsersLike } from '@/database/queries/user';
import type { ApiUser, ApiUserAutocomplete } from '@/types/user';
import { CJK } from '@/utils/markdown/word_patterns';
import { searchGroupsByName, searchGroupsByNameInChannel, searchGroupsByNameInTeam } from './group_search';
import { searchUsers } from './user_list';

interface Scope {
  teamId: string;
  channelId?: string;
  useGroupMentions: boolean;
  /** Only members of certain groups may join the channel, so that only these groups are suggested. */
  isChannelConstrained: boolean;
  isTeamConstrained: boolean;
}

export interface FoundMentions {
  /** Members of the channel or, without `channelId`, of the team. */
  inChannel?: readonly (UserModel | ApiUser)[];
  outOfChannel?: readonly (UserModel | ApiUser)[];
  /** Stored users, instead of both lists above, when the server doesn't answer or misses an East Asian name. */
  stored?: readonly UserModel[];
  groups: readonly GroupModel[];
}

/** Limits the result for a lone "@", which matches all stored users. */
const MOST_STORED_USERS = 100;

/** Finds the users and groups that a mention may mean while it is typed. Never rejects. */
export async function searchMentions(serverUrl: string, term: string, scope: Scope): Promise<FoundMentions> {
  const [{ inChannel, outOfChannel, stored }, groups] = await Promise.all([
    findUsers(serverUrl, term, scope),
    searchGroups(serverUrl, term, scope),
  ]);
  return { inChannel, outOfChannel, stored, groups };
}

async function findUsers(serverUrl: string, term: string, { teamId, channelId }: Scope) {
  // Without a network, the request and its repetitions would only hold up the stored users.
  const { users: answer } = getNetworkState().reachable
    ? await searchUsers(serverUrl, term, { teamId, channelId })
    : {};
  return attemptLocally('error on searchMentions', serverUrl, async ({ database }) => {
    if (!answer || mayMissName(answer, term)) {
      const stored = await queryUsersLike(database, term, MOST_STORED_USERS).fetch();
      return { stored: stored.filter(({ deleteAt }) => !deleteAt) };
    }
    const [inChannel, outOfChannel] = await Promise.all([
      sortReceivedUsers(database, answer.users ?? []),
      sortReceivedUsers(database, answer.out_of_channel ?? []),
    ]);
    return { inChannel, outOfChannel };
  });
}

/** Servers only look at how each name begins: by 민준 they don't find somebody whose first name is the whole 김민준. */
const mayMissName = ({ users, out_of_channel }: ApiUserAutocomplete, term: string) =>
  !users?.length && !out_of_channel?.length && CJK.test(term);

/** Sorts users with whom the user has direct messages first, last viewed first. The others keep the server's order. */
async function sortReceivedUsers(database: Database, users: readonly ApiUser[]) {
  const ids = users.map(({ id }) => id);
  const partners = await getUsersFromDMSorted(database, ids);
  return [...partners, ...users.filter(({ id }) => !partners.some((partner) => partner.id === id))];
}

async function searchGroups(serverUrl: string, term: string, { channelId, teamId, ...scope }: Scope) {
  if (!scope.useGroupMentions || !term || !channelId) return [];
  if (scope.isChannelConstrained) return searchGroupsByNameInChannel(serverUrl, term, channelId);
  return scope.isTeamConstrained
    ? searchGroupsByNameInTeam(serverUrl, term, teamId)
    : searchGroupsByName(serverUrl, term);
}
