/**
 * Fetches and searches lists of users to choose from. Stores them, except for the current user, whose stored record has
 * more fields.
 */

import { attempt } from '@/actions/attempt';
import type { PageOptions } from '@/client/rest/constants';
import type { UserSearchOptions } from '@/client/rest/user';
import { General } from '@/constants';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getCurrentUserId } from '@/database/queries/system';
import { queryUsersById } from '@/database/queries/user';
import type { ApiUser, ApiUserAutocomplete } from '@/types/user';
import { removeUserFromList } from '@/utils/user/user';
import { askForPeople } from './typed_term';

/** Further conditions for the query, such as `active: true`. */
type Options = Record<string, boolean | number | string | undefined>;

interface ListOptions extends PageOptions {
  /**
   * Returns the list without writing to the store.
   */
  fetchOnly?: boolean;
}

const { PROFILE_CHUNK_SIZE } = General;

/**
 * `fetchOnly` is taken out of the options, so it doesn't reach the query, while unnamed ones do:
 * `{ active: true }` asks for page 0 with `PROFILE_CHUNK_SIZE` users and `active: true`. One call
 * gets one page; callers raise `page` for more.
 */
export const fetchProfiles = (
  serverUrl: string,
  { page = 0, perPage = PROFILE_CHUNK_SIZE, fetchOnly = false, ...options }: ListOptions & Options = {},
) =>
  attempt('error on fetchProfiles', serverUrl, async ({ client, operator }) => {
    const users = await client.getProfiles({ page, perPage, ...options });
    // Awaited within `attempt`, so a failed write gives the caller an error instead of the fetched
    // users.
    if (!fetchOnly) await storeOthers(operator, users);
    return { users };
  });

export const fetchProfilesInTeam = (
  serverUrl: string,
  teamId: string,
  { page = 0, perPage = PROFILE_CHUNK_SIZE, fetchOnly = false, ...options }: ListOptions & Options = {},
) =>
  attempt('error on fetchProfilesInTeam', serverUrl, async ({ client, operator }) => {
    const users = await client.getProfilesInTeam(teamId, { page, perPage, ...options });
    if (!fetchOnly) await storeOthers(operator, users);
    // The current user stays in the returned list; only the store leaves them out.
    return { users };
  });

interface FetchProfilesNotInChannelOptions extends ListOptions {
  channelId: string;
  groupConstrained?: boolean;
}

/**
 * Passes on just the options named here, unlike the lists above, and sends `groupConstrained` even
 * when it is false.
 */
export const fetchProfilesNotInChannel = (
  serverUrl: string,
  teamId: string,
  {
    channelId,
    groupConstrained = false,
    page = 0,
    perPage = PROFILE_CHUNK_SIZE,
    fetchOnly = false,
  }: FetchProfilesNotInChannelOptions,
) =>
  attempt('error on fetchProfilesNotInChannel', serverUrl, async ({ client, operator }) => {
    const users = await client.getProfilesNotInChannel(teamId, channelId, { groupConstrained, page, perPage });
    if (!fetchOnly) await storeOthers(operator, users);
    return { users };
  });

/** Searches users. Stores new ones, and doesn't change those who are stored. */
export const searchProfiles = (
  serverUrl: string,
  term: string,
  { fetchOnly = false, ...options }: { fetchOnly?: boolean } & UserSearchOptions = {},
) =>
  attempt('error on searchProfiles', serverUrl, async ({ client, database, operator }) => {
    const data = await askForPeople(term, (one) => client.searchUsers(one, options));
    if (!fetchOnly) {
      const ids = data.map(({ id }) => id);
      // Has to be read before the write below. If a, b and c are found and b is stored, only a and
      // c are written, but `data` has all three as the server sent them.
      const stored = new Set(await queryUsersById(database, ids).fetchIds());
      await storeOthers(
        operator,
        data.filter(({ id }) => !stored.has(id)),
      );
    }
    return { data };
  });

/** Finds users for a mention that is being typed. Stores nothing. */
export const searchUsers = (
  serverUrl: string,
  name: string,
  { teamId, channelId, limit }: { teamId: string; channelId?: string; limit?: number },
) =>
  attempt('error on searchUsers', serverUrl, async ({ client }) => {
    // Kept outside the callback, so that it collects ids from however many calls `askForPeople`
    // makes.
    const members = new Set<string>();
    const found = await askForPeople(name, async (term) => {
      const { users, out_of_channel } = await client.autocompleteUsers(term, teamId, { channelId, limit });
      for (const { id } of users ?? []) members.add(id);
      // Both lists go back as one, since `askForPeople` takes a single list; `members` remembers
      // which ids came from `users`. A missing list counts as empty.
      return [...(users ?? []), ...(out_of_channel ?? [])];
    });
    // Splits the list again. Someone who came in both lists, in whichever answer, counts as a
    // member and isn't repeated under `out_of_channel`.
    const users: ApiUserAutocomplete = {
      users: found.filter(({ id }) => members.has(id)),
      out_of_channel: found.filter(({ id }) => !members.has(id)),
    };
    return { users };
  });

/**
 * A page with nobody but the current user becomes empty here, and then nothing is written.
 * `prepareRecordsOnly: false` makes `handleUsers` write the records itself, so callers have no
 * batch to save.
 */
async function storeOthers(operator: ServerDataOperator, page: ApiUser[]) {
  const users = removeUserFromList(await getCurrentUserId(operator.database), page);
  if (users.length) await operator.handleUsers({ users, prepareRecordsOnly: false });
}
