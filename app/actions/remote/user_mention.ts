/** Whom the names after an at sign mean: users or groups. */
import { attempt } from '@/actions/attempt';
import { queryGroupsByNames } from '@/database/queries/group';
import { queryUsersByUsername } from '@/database/queries/user';
import { gather } from '@/utils/gather';
import { fetchGroupsByNames } from './group';
import { fetchUsersByUsernames } from './user';

/** Names that mean nobody, by server. They aren't asked for again until the app restarts. */
const unknownNames = new Map<string, Set<string>>();

/** Each costs a request, and one message can hold thousands of names. */
const MOST_GROUPS = 50;

export const fetchUserOrGroupsByMentionNames = (serverUrl: string, names: string[]) =>
  attempt('error on fetchUserOrGroupsByMentionNames', serverUrl, async ({ database }) => {
    const unknown = unknownNames.get(serverUrl) ?? new Set();
    unknownNames.set(serverUrl, unknown);
    const storedUsers = await queryUsersByUsername(database, names).fetch();
    const storedGroups = await queryGroupsByNames(database, names).fetch();
    const known = [...unknown, ...storedUsers.map(({ username }) => username), ...storedGroups.map(({ name }) => name)];
    const candidates = names.filter((name) => !known.includes(name));
    if (!candidates.length) return {};

    const { error, users } = await fetchUsersByUsernames(serverUrl, candidates);
    if (error) throw error;
    const rest = candidates.filter((name) => !users.some(({ username }) => username === name)).slice(0, MOST_GROUPS);
    const groups = rest.length ? await fetchGroupsByNames(serverUrl, rest) : [];
    if (Array.isArray(groups)) {
      for (const name of rest) if (!groups.some((group) => group.name === name)) unknown.add(name);
    }
    return { users };
  });

const wanted = gather(200, fetchUserOrGroupsByMentionNames);

/** For messages, each of which asks for the names that it can't resolve. */
export const fetchUserOrGroupsByMentionsInBatch = (serverUrl: string, name: string) => wanted.add(serverUrl, name);
