/** Finds out whether a mentioned name is a user's or a group's. */
import { attempt } from '@/actions/attempt';
import { queryGroupsByNames } from '@/database/queries/group';
import { queryUsersByUsername } from '@/database/queries/user';
import { gather } from '@/utils/async/gather';
import { fetchGroupsByNames } from './group';
import { fetchUsersByUsernames } from './user';

/**
 * By server URL: names that are being looked up, and names that belong to nobody, which aren't looked up again until
 * the app restarts.
 */
const askedNames = new Map<string, Set<string>>();

/** Each name costs a request, and one message can contain thousands. */
const MOST_GROUPS = 50;

export const fetchUserOrGroupsByMentionNames = (serverUrl: string, names: string[]) =>
  attempt('error on fetchUserOrGroupsByMentionNames', serverUrl, async ({ database }) => {
    const asked = askedNames.get(serverUrl) ?? new Set();
    askedNames.set(serverUrl, asked);
    const storedUsers = await queryUsersByUsername(database, names).fetch();
    const storedGroups = await queryGroupsByNames(database, names).fetch();
    const stored = [...storedUsers.map(({ username }) => username), ...storedGroups.map(({ name }) => name)];
    const candidates = names.filter((name) => !asked.has(name) && !stored.includes(name));
    if (!candidates.length) return {};

    for (const name of candidates) asked.add(name);
    const { error, users, unknown = [] } = await lookUp(serverUrl, candidates);
    for (const name of candidates) if (!unknown.includes(name)) asked.delete(name);
    if (error) throw error;
    return { users };
  });

/** `unknown` holds the names that belong to neither a user nor a group, according to the server. */
async function lookUp(serverUrl: string, names: string[]) {
  const { error, users } = await fetchUsersByUsernames(serverUrl, names);
  if (error) return { error };
  const rest = names.filter((name) => !users.some(({ username }) => username === name)).slice(0, MOST_GROUPS);
  const groups = rest.length ? await fetchGroupsByNames(serverUrl, rest) : [];
  const unknown = Array.isArray(groups) ? rest.filter((name) => !groups.some((group) => group.name === name)) : [];
  return { users, unknown };
}

const wanted = gather(200, fetchUserOrGroupsByMentionNames);

/** Looks up a mentioned name that a message can't resolve. Names of many messages are looked up together. */
export const fetchUserOrGroupsByMentionsInBatch = (serverUrl: string, name: string) => wanted.add(serverUrl, name);
