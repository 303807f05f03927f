/** People, the current user among them, and how their names are shown. */
import { combineLatest, distinctUntilChanged, map, type Observable, switchMap } from 'rxjs';
import { General, Preferences } from '@/constants';
import { VL_TABLES } from '@/constants/database';
import type { ChannelMembershipModel } from '@/database/models/channel_membership';
import type { TeamMembershipModel } from '@/database/models/team_membership';
import type { UserModel } from '@/database/models/user';
import { gt, oneOf, or, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { logError } from '@/utils/log';
import { toSearchTerm } from '@/utils/text/latinise';
import { inEitherForm, inPatternLetters } from '@/utils/text/search_pattern';
import type { Clock } from '@/utils/time/time_text';
import { getTeammateNameDisplaySetting } from '@/utils/user/preference';
import { getUserTimezone } from '@/utils/user/user';
import { getConfigValue, observeConfigValue } from './config';
import { observeDisplayPreference, queryDisplayNamePreferences } from './preference';
import { findRow, shared } from './shared';
import { getCurrentUserId, observeCurrentUserId } from './system';

/**
 * The raw SQL in this module spells its table names out, while the lists passed beside it use
 * these constants. A renamed table has to be changed in both.
 */
const { CHANNEL, CHANNEL_MEMBERSHIP, MY_CHANNEL, TEAM_MEMBERSHIP, USER } = VL_TABLES.SERVER;

/**
 * Looks the collection up in the given database on each call and keeps nothing in the module, so
 * the same functions serve several open databases.
 */
const userRows = (database: Database) => database.get<UserModel>(USER);

export const getUserById = (database: Database, userId: string): Promise<UserModel | undefined> =>
  findRow(userRows(database), userId);

/**
 * The result may be undefined, for a user who isn't stored, so subscribers have to handle that
 * value as well as a user.
 */
export const observeUser = (database: Database, userId: string): Observable<UserModel | undefined> =>
  userRows(database).observe(userId);

// The current user.

export async function getCurrentUser(database: Database): Promise<UserModel | undefined> {
  // The id is read first and the row after it, as two separate reads. The result is a snapshot;
  // observeCurrentUser follows later changes.
  const userId = await getCurrentUserId(database);
  // An empty id ends here with undefined, without a lookup in the user table.
  return userId ? getUserById(database, userId) : undefined;
}

/**
 * When the id changes, switchMap drops the stream of the former user, so a late change to that row
 * can't be taken for the current user. The distinctUntilChanged before it keeps a repeated id from
 * starting the row's stream anew. Unlike getCurrentUser, this passes the id on without testing
 * whether it is empty.
 */
export const observeCurrentUser = (database: Database): Observable<UserModel | undefined> =>
  shared(database, 'current user', () =>
    observeCurrentUserId(database).pipe(
      distinctUntilChanged(),
      switchMap((userId) => observeUser(database, userId)),
    ),
  );

/**
 * Any change to the user's row may emit, but only a different timezone string gets through.
 * getUserTimezone also receives undefined when there is no user. As map calls it directly, a
 * second parameter added to it would be given the emission's index.
 */
export const observeTimezone = (database: Database): Observable<string> =>
  observeCurrentUser(database).pipe(map(getUserTimezone), distinctUntilChanged());

/**
 * Emits first when both the timezone and the preference are known, then whenever either changes.
 * Each emission is a new object, so comparing clocks by reference finds every one different.
 */
export const observeClock = (database: Database): Observable<Clock> =>
  combineLatest({
    timezone: observeTimezone(database),
    isMilitaryTime: observeDisplayPreference(database, Preferences.USE_MILITARY_TIME, { defaultValue: false }),
  });

/** Role names, separated by blanks. */
export const observeCurrentUserRoles = (database: Database): Observable<string | undefined> =>
  observeCurrentUser(database).pipe(
    map((user) => user?.roles),
    distinctUntilChanged(),
  );

// Users.

export const queryAllUsers = (database: Database) => userRows(database).query();

/**
 * The deactivated users by id.
 * @public
 */
export const observeDeactivatedUsers = (database: Database): Observable<Map<string, UserModel>> =>
  userRows(database)
    .query(where('delete_at', gt(0)))
    .observe()
    .pipe(map((users) => new Map(users.map((user) => [user.id, user]))));

/**
 * Sets no order, so the rows needn't come in the order of userIds. Callers that need that order
 * have to arrange the result themselves.
 */
export const queryUsersById = (database: Database, userIds: readonly string[]) =>
  userRows(database).query(where('id', oneOf(userIds)));

export const queryUsersByUsername = (database: Database, usernames: readonly string[]) =>
  userRows(database).query(where('username', oneOf(usernames)));

export const queryUsersByIdsOrUsernames = (
  database: Database,
  userIds: readonly string[],
  usernames: readonly string[],
) => {
  // With no usernames this condition stands alone, which spares the slow search by name. With ids
  // ['u1'] and usernames ['ann'] the two are joined by "or" in one query on one table, so a user
  // who matches both still comes once.
  const byId = where('id', oneOf(userIds));
  // Names have no index, so looking for them takes longer the more users are stored.
  return userRows(database).query(usernames.length ? or(byId, where('username', oneOf(usernames))) : byId);
};

/** Users with the term in their names or e-mail address, sorted by username. */
export const queryUsersLike = (database: Database, term: string, limit: number) =>
  userRows(database).querySql(
    `select * from User
     where username glob ?1 or ${inPatternLetters('nickname')} glob ?1 or email glob ?1
       or ${inPatternLetters("first_name || ' ' || last_name")} glob ?1
       or ${inPatternLetters("last_name || ' ' || first_name")} glob ?1
       or ${inPatternLetters('last_name || first_name')} glob ?1
     order by username limit ?2`,
    [`*${inEitherForm(toSearchTerm(term))}*`, limit],
    [USER],
  );

/** Those of the users whom the current user has a direct message with, last viewed first. */
export async function getUsersFromDMSorted(database: Database, userIds: readonly string[]): Promise<UserModel[]> {
  // The await inside this block is needed: if the promise were returned as it is, a failing query
  // would reject after the block was left and the catch would not run.
  try {
    // The path runs from user to membership to direct channel, and the join with MyChannel drops
    // channels without a row there. Grouping gives one row per user: with two such channels viewed
    // at 100 and 300, the user is placed by 300. The ids travel as one JSON text, so the statement
    // has two placeholders however many there are, and an empty list finds nobody. The values must
    // stand in the order of the placeholders, type first.
    return await userRows(database)
      .querySql(
        `select u.* from User u
         join ChannelMembership m on m.user_id = u.id
         join Channel c on c.id = m.channel_id and c.type = ?
         join MyChannel mine on mine.id = c.id
         where u.id in (select value from json_each(?))
         group by u.id order by max(mine.last_viewed_at) desc`,
        [General.DM_CHANNEL, JSON.stringify(userIds)],
        [USER, CHANNEL_MEMBERSHIP, CHANNEL, MY_CHANNEL],
      )
      .fetch();
  } catch (error) {
    logError('error on getUsersFromDMSorted', error);
    // Callers can't tell a failed query from one that found nobody; the log entry is the only
    // difference.
    return [];
  }
}

// Who administers what.

export const observeUserIsTeamAdmin = (database: Database, userId: string, teamId: string): Observable<boolean> =>
  observeIsAdmin(database, TEAM_MEMBERSHIP, `${teamId}-${userId}`);

/**
 * The membership's id is built as channel, hyphen, user, for example "c1-u1". Turned round, it
 * would name no such row and the answer would be false.
 */
export const observeUserIsChannelAdmin = (database: Database, userId: string, channelId: string): Observable<boolean> =>
  observeIsAdmin(database, CHANNEL_MEMBERSHIP, `${channelId}-${userId}`);

/**
 * Serves both membership tables, since both models have schemeAdmin. A missing membership counts
 * as not being an administrator, and changes to other columns emit nothing new. Being a const, it
 * exists only once the module has been evaluated, so the functions above may call it but no code
 * that runs during loading may.
 */
const observeIsAdmin = (database: Database, table: string, membershipId: string): Observable<boolean> =>
  database
    .get<TeamMembershipModel | ChannelMembershipModel>(table)
    .observe(membershipId)
    .pipe(
      map((membership) => membership?.schemeAdmin ?? false),
      distinctUntilChanged(),
    );

// How the names of others are shown: "username", "full_name" or "nickname_full_name".

export async function getTeammateNameDisplay(database: Database): Promise<string> {
  // The three reads don't depend on each other and run together; if one fails, the whole call
  // rejects. The names on the left must keep the order of the array.
  const [preferences, locked, display] = await Promise.all([
    queryDisplayNamePreferences(database).fetch(),
    getConfigValue(database, 'LockTeammateNameDisplay'),
    getConfigValue(database, 'TeammateNameDisplay'),
  ]);
  return getTeammateNameDisplaySetting(preferences, locked, display);
}

/**
 * The live counterpart of getTeammateNameDisplay. The array is spread into
 * getTeammateNameDisplaySetting, so its order has to match the parameters: preferences, lock,
 * configured display. Nothing is emitted until all three have answered, and a change that leads to
 * the same setting is held back.
 */
export const observeTeammateNameDisplay = (database: Database): Observable<string> =>
  shared(database, 'teammate name display', () =>
    combineLatest([
      queryDisplayNamePreferences(database).observeWithColumns(['value']),
      observeConfigValue(database, 'LockTeammateNameDisplay'),
      observeConfigValue(database, 'TeammateNameDisplay'),
    ]).pipe(
      map((settings) => getTeammateNameDisplaySetting(...settings)),
      distinctUntilChanged(),
    ),
  );
