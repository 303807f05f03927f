/** Reads the scopes of texts from the store: a few live queries, however many texts there are. */
import {
  combineLatest,
  connect,
  distinctUntilChanged,
  distinctUntilKeyChanged,
  filter,
  map,
  type Observable,
  of,
  scan,
  switchMap,
} from 'rxjs';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { queryAllChannelsForTeam } from '@/database/queries/channel';
import { observeConfigBooleanValue, observeConfigIntValue, observeConfigValue } from '@/database/queries/config';
import { queryCustomEmojisByName } from '@/database/queries/emoji';
import { queryGroupMembershipForMember, queryGroupsByNames } from '@/database/queries/group';
import { shared } from '@/database/queries/shared';
import { observeCurrentUserId } from '@/database/queries/system';
import { observeCurrentTeam } from '@/database/queries/team';
import { observeTeammateNameDisplay, queryUsersByUsername } from '@/database/queries/user';
import { type Names, namesIn } from '@/utils/markdown/names';
import { displayUsername } from '@/utils/user';
import type { MarkdownScope } from './markdown_scope';

export interface ScopeTexts {
  texts: readonly string[];
  /** Of emoji that are drawn beside the texts, as reactions are. */
  emojiNames?: readonly string[];
}

type Settings = Omit<MarkdownScope, 'users' | 'groups' | 'channels' | 'customEmojis'>;
type ByKey<Value> = ReadonlyMap<string, Value>;

/** For a text that stands alone. */
export const observeMarkdownScope = (database: Database, texts: readonly string[]): Observable<MarkdownScope> =>
  observeNamed(database, namesIn(texts)).pipe(distinctUntilChanged(isSameScope));

/**
 * A scope for each key of the newest `wanted`. It stays the same object while nothing in it changes, also from one
 * `wanted` to the next, and texts that stay the same aren't parsed again.
 */
export const observeMarkdownScopes = (
  database: Database,
  wanted: Observable<ByKey<ScopeTexts>>,
): Observable<ByKey<MarkdownScope>> =>
  wanted.pipe(
    scan(readNames, new Map()),
    map((read) => ({ read, names: allNames([...read.values()]) })),
    // The queries go on as long as the names stay the same, as they do with most new messages.
    connect((asked) => combineLatest([asked, observeAnswers(database, asked)])),
    filter(([asked, answer]) => isSameJson(asked.names, answer.names)),
    map(([{ read }, { all }]) => mapValues(read, ({ names }) => narrow(all, names))),
    scan(keepUnchanged, new Map()),
  );

const observeAnswers = (database: Database, asked: Observable<{ names: Names }>) =>
  asked.pipe(
    distinctUntilKeyChanged('names', isSameJson),
    switchMap(({ names }) => observeNamed(database, names).pipe(map((all) => ({ names, all })))),
  );

type Read = ScopeTexts & { names: Names };

const readNames = (before: ByKey<Read>, wanted: ByKey<ScopeTexts>): ByKey<Read> =>
  mapValues(wanted, ({ texts, emojiNames = [] }, key) => {
    const known = before.get(key);
    if (known && isSameList(known.texts, texts) && isSameList(known.emojiNames ?? [], emojiNames)) return known;
    const names = namesIn(texts);
    return { texts, emojiNames, names: { ...names, emojis: [...names.emojis, ...emojiNames] } };
  });

function allNames(read: readonly Read[]): Names {
  const all = (kind: keyof Names) => [...new Set(read.flatMap(({ names }) => names[kind]))].sort();
  return { mentions: all('mentions'), channels: all('channels'), emojis: all('emojis') };
}

const observeSettings = (database: Database): Observable<Settings> =>
  shared(database, 'markdown settings', () =>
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
    }).pipe(distinctUntilChanged<Settings>(isSameJson)),
  );

const observeNamed = (database: Database, { mentions, channels, emojis }: Names): Observable<MarkdownScope> =>
  observeSettings(database).pipe(
    switchMap((settings) =>
      combineLatest({
        users: byName(mentions, () => observeUsers(database, mentions, settings)),
        groups: byName(mentions, () => observeGroups(database, mentions, settings)),
        channels: byName(channels, () => observeChannels(database, channels, settings)),
        customEmojis: byName(emojis, () => observeEmojis(database, emojis)),
      }).pipe(map((named) => ({ ...settings, ...named }))),
    ),
  );

const NOTHING: ByKey<never> = new Map<string, never>();

/** Without names the store isn't asked. */
const byName = <Value>(names: string[], observe: () => Observable<(readonly [string, Value])[]>) =>
  names.length ? observe().pipe(map((entries): ByKey<Value> => new Map(entries))) : of(NOTHING);

const observeUsers = (database: Database, names: string[], { teammateNameDisplay }: Settings) =>
  queryUsersByUsername(database, names)
    .observeWithColumns(['username', 'nickname', 'first_name', 'last_name'])
    .pipe(
      map((users) =>
        users.map((user) => {
          const { id, username, locale } = user;
          return [username, { id, username, displayName: displayUsername(user, locale, teammateNameDisplay) }] as const;
        }),
      ),
    );

const observeGroups = (database: Database, names: string[], { currentUserId }: Settings) =>
  combineLatest(
    [
      queryGroupsByNames(database, names).observeWithColumns(['name']),
      queryGroupMembershipForMember(database, currentUserId).observe(),
    ],
    (groups, memberships) =>
      groups.map(
        ({ id, name }) =>
          [name, { id, name, hasCurrentUser: memberships.some(({ groupId }) => groupId === id) }] as const,
      ),
  );

const observeChannels = (database: Database, names: string[], { currentTeam }: Settings) =>
  queryAllChannelsForTeam(database, currentTeam?.id ?? '')
    .extend(where('name', oneOf(names)))
    .observeWithColumns(['name', 'display_name'])
    .pipe(map((channels) => channels.map(({ id, name, displayName }) => [name, { id, name, displayName }] as const)));

const observeEmojis = (database: Database, names: string[]) =>
  queryCustomEmojisByName(database, names)
    .observeWithColumns(['name'])
    .pipe(map((emojis) => emojis.map(({ id, name }) => [name, id] as const)));

const narrow = (all: MarkdownScope, names: Names): MarkdownScope => ({
  ...all,
  users: pick(all.users, names.mentions),
  groups: pick(all.groups, names.mentions),
  channels: pick(all.channels, names.channels),
  customEmojis: pick(all.customEmojis, names.emojis),
});

function pick<Value>(all: ByKey<Value>, names: readonly string[]): ByKey<Value> {
  const entries = names.flatMap((name) => {
    const value = all.get(name);
    return value === undefined ? [] : [[name, value] as const];
  });
  return entries.length ? new Map(entries) : NOTHING;
}

const keepUnchanged = (before: ByKey<MarkdownScope>, scopes: ByKey<MarkdownScope>): ByKey<MarkdownScope> =>
  mapValues(scopes, (scope, key) => {
    const known = before.get(key);
    return known && isSameScope(known, scope) ? known : scope;
  });

function isSameScope(one: MarkdownScope, other: MarkdownScope) {
  const others = Object.values(other);
  return Object.values(one).every((value, index) => isSameJson(value, others[index]));
}

const toJson = (value: unknown) => JSON.stringify(value instanceof Map ? [...value] : value);

const isSameJson = (one: unknown, other: unknown) => one === other || toJson(one) === toJson(other);

const isSameList = (one: readonly string[], other: readonly string[]) =>
  one.length === other.length && one.every((text, index) => text === other[index]);

const mapValues = <From, To>(byKey: ByKey<From>, convert: (value: From, key: string) => To) =>
  new Map(Array.from(byKey, ([key, value]) => [key, convert(value, key)]));
