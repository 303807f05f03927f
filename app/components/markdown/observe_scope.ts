/** Reads the `MarkdownScope` of texts from the database. The texts of a list share their queries. */
import { combineLatest, distinctUntilChanged, filter, map, type Observable, of } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import type { ChannelModel } from '@/database/models/channel';
import type { CustomEmojiModel } from '@/database/models/custom_emoji';
import type { GroupModel } from '@/database/models/group';
import type { GroupMembershipModel } from '@/database/models/group_membership';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import { deriveEach, type Get } from '@/database/objects/derive';
import { recordsBy } from '@/database/objects/lookups';
import { observeConfigBooleanValue, observeConfigIntValue, observeConfigValue } from '@/database/queries/config';
import { shared } from '@/database/queries/shared';
import { observeCurrentUserId } from '@/database/queries/system';
import { observeCurrentTeam } from '@/database/queries/team';
import { observeTeammateNameDisplay } from '@/database/queries/user';
import { type Names, namesIn } from '@/utils/markdown/names';
import { displayUsername } from '@/utils/user/user';
import { awaitTypesetter } from './latex/typesetter';
import { EMPTY_SCOPE, type MarkdownScope } from './markdown_scope';

const { CHANNEL, CUSTOM_EMOJI, GROUP, GROUP_MEMBERSHIP, USER } = VL_TABLES.SERVER;

/**
 * Each lookup pairs a table with the column it is searched by. `get` answers with a list of
 * records or with undefined, so the readers below take the first record or search the list.
 */
const USERS = recordsBy<UserModel>(USER, 'username');
const GROUPS = recordsBy<GroupModel>(GROUP, 'name');
const MEMBERSHIPS = recordsBy<GroupMembershipModel>(GROUP_MEMBERSHIP, 'user_id');
const CHANNELS = recordsBy<ChannelModel>(CHANNEL, 'name');
const EMOJIS = recordsBy<CustomEmojiModel>(CUSTOM_EMOJI, 'name');
/**
 * `observeBareScope` takes only the database, so the key given to `get` has no influence on these
 * settings.
 */
const BARE_SCOPE = { observe: observeBareScope };
const TYPESETTER = { observe: awaitTypesetter };

/** Observes the scope of texts that aren't in a list. */
export const observeMarkdownScope = (database: Database, texts: readonly string[]): Observable<MarkdownScope> =>
  deriveEach<Names, MarkdownScope>(database, of([namesIn(texts)]), readScope).pipe(
    map(([scope]) => scope),
    filter((scope) => scope !== undefined),
  );

/** For `deriveEach`. Returns `last` while nothing has changed, and the same object for texts that mention nothing. */
export function readScope(names: Names, get: Get, last?: MarkdownScope): MarkdownScope {
  // Without a value for the settings, `EMPTY_SCOPE` stands in, so the readers below can
  // destructure `bare` unchecked.
  const bare = get(BARE_SCOPE, '') ?? EMPTY_SCOPE;
  // The typesetter is asked for only if a text has formulas and at least one of the two LaTeX
  // settings is on. The value it yields isn't used.
  if (names.hasFormulas && (bare.enableLatex || bare.enableInlineLatex)) get(TYPESETTER, '');
  // A mention doesn't tell whether it means a user or a group, so its name is looked up as both.
  const named = {
    users: byName(names.mentions, (name) => readUser(get, name, bare)),
    groups: byName(names.mentions, (name) => readGroup(get, name, bare)),
    channels: byName(names.channels, (name) => readChannel(get, name, bare)),
    customEmojis: byName(names.emojis, (name) => get(EMOJIS, name)?.[0]?.id),
  };
  if (Object.values(named).every(({ size }) => !size)) return bare;
  const scope = { ...bare, ...named };
  // `scope` is a new object on every run. Handing back `last` when the contents are equal lets
  // callers compare by identity.
  return last && toJson(last) === toJson(scope) ? last : scope;
}

/**
 * Leaves out names for which `read` finds nothing, so a size of 0 means that no name was found. A
 * repeated name just sets its entry again.
 */
function byName<Value>(names: readonly string[], read: (name: string) => Value | undefined) {
  const found = new Map<string, Value>();
  for (const name of names) {
    const value = read(name);
    if (value !== undefined) found.set(name, value);
  }
  return found;
}

/**
 * The returned `username` is the name that was asked for, while `displayName` depends on the
 * user's own locale and the name display setting.
 */
function readUser(get: Get, username: string, { teammateNameDisplay }: MarkdownScope) {
  const user = get(USERS, username)?.[0];
  return (
    user && { id: user.id, username, displayName: displayUsername(user, { locale: user.locale, teammateNameDisplay }) }
  );
}

/**
 * Memberships are looked up by the current user and then searched for this group. As long as there
 * is no list of them, the user counts as not being in the group.
 */
function readGroup(get: Get, name: string, { currentUserId }: MarkdownScope) {
  const id = get(GROUPS, name)?.[0]?.id;
  if (!id) return undefined;
  return { id, name, hasCurrentUser: get(MEMBERSHIPS, currentUserId)?.some(({ groupId }) => groupId === id) ?? false };
}

/**
 * Channels of several teams can share a name, so the one whose `teamId` is that of the current
 * team is picked from the list.
 */
function readChannel(get: Get, name: string, { currentTeam }: MarkdownScope) {
  const channel = get(CHANNELS, name)?.find(({ teamId }) => teamId === currentTeam?.id);
  return channel && { id: channel.id, name, displayName: channel.displayName };
}

/** Observes the scope of texts that mention nothing, which only contains settings. */
function observeBareScope(database: Database): Observable<MarkdownScope> {
  // `combineLatest` emits nothing until every setting has emitted once. The `map` makes a new
  // object each time, so repeats are recognized by comparing their JSON.
  return shared(database, 'markdown settings', () =>
    combineLatest({
      currentUserId: observeCurrentUserId(database),
      currentTeam: observeCurrentTeam(database).pipe(map((team) => team && { id: team.id, name: team.name })),
      teammateNameDisplay: observeTeammateNameDisplay(database),
      enableLatex: observeConfigBooleanValue(database, 'EnableLatex'),
      enableInlineLatex: observeConfigBooleanValue(database, 'EnableInlineLatex'),
      maxNodes: observeConfigIntValue(database, 'MaxMarkdownNodes'),
      enableCustomEmoji: observeConfigBooleanValue(database, 'EnableCustomEmoji'),
      siteUrl: observeConfigValue(database, 'SiteURL'),
      normalizeLinks: observeConfigBooleanValue(database, 'ExperimentalNormalizeMarkdownLinks'),
    }).pipe(
      map((settings) => ({ ...EMPTY_SCOPE, ...settings })),
      distinctUntilChanged(Object.is, toJson),
    ),
  );
}

/**
 * `JSON.stringify` would write any `Map` as `{}`, and scopes with different mentions would seem
 * equal. Written as a list of entries, a map with the key `ann` becomes `[["ann", …]]`.
 */
const toJson = (scope: MarkdownScope) =>
  JSON.stringify(scope, (_, value) => (value instanceof Map ? [...value] : value));
