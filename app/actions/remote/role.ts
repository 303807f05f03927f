/*
 * Fetches roles by their names and, unless told otherwise, stores them. `fetchRoles` collects the
 * names from a user and from memberships and hands them to `fetchRolesIfNeeded`, which asks the
 * server only for those missing from the database. With `force` it asks for all of them.
 */
import { attempt, type FetchOptions } from '@/actions/attempt';
import { about, storeLatestAnswer } from '@/actions/order';
import { General } from '@/constants';
import { queryRolesByNames } from '@/database/queries/role_rows';
import type { ApiRole } from '@/types/role';
import { askInSlices } from '@/utils/async/slices';

/** Role names, separated by blanks. */
interface HasRoles {
  roles?: string;
}

interface FetchRolesOptions extends FetchOptions {
  /** Also fetches the stored ones anew: they may allow something else than before. */
  force?: boolean;
}

/** Fetches the roles that aren't stored yet. */
export const fetchRolesIfNeeded = (
  serverUrl: string,
  roleNames: string[],
  { force = false, fetchOnly = false, groupLabel }: FetchRolesOptions = {},
) =>
  attempt('error on fetchRolesIfNeeded', serverUrl, async (server) => {
    const none: ApiRole[] = [];
    // Empty names are dropped first; if none is left, neither the database nor the server is
    // asked.
    const names = roleNames.filter(Boolean);
    if (!names.length) return { roles: none };
    const { client, database, operator } = server;
    const stored = force ? [] : await queryRolesByNames(database, names).fetch();
    // With `force`, `stored` is empty, so every name counts as missing.
    const missing = names.filter((name) => !stored.some((role) => role.name === name));
    if (!missing.length) return { roles: none };
    // One request takes a limited number of names, so a long list is split.
    const ask = () =>
      askInSlices(missing, General.MAX_GET_ROLES_BY_NAMES, (slice) => client.getRolesByNames(slice, groupLabel));
    const store = (roles: ApiRole[]) => operator.handleRole({ roles, prepareRecordsOnly: false });
    // A forced fetch overwrites stored roles, so its request and its write go through
    // `storeLatestAnswer` together, which keeps to the order of answers about roles.
    if (force && !fetchOnly) return { roles: await storeLatestAnswer(serverUrl, about.roles(), { ask, store }) };
    const roles = await ask();
    // With `fetchOnly`, storing the returned roles is left to the caller.
    if (!fetchOnly) await store(roles);
    return { roles };
  });

/**
 * Whoever can hold roles; each part may be left out. The remaining options are passed on to
 * `fetchRolesIfNeeded`.
 */
interface RoleOwners extends FetchRolesOptions {
  user?: HasRoles;
  teamMemberships?: readonly HasRoles[];
  channelMemberships?: readonly HasRoles[];
}

/** Fetches the roles of a user and of memberships, as far as they aren't stored. */
export const fetchRoles = (
  serverUrl: string,
  { user = {}, teamMemberships = [], channelMemberships = [], ...options }: RoleOwners = {},
) => fetchRolesIfNeeded(serverUrl, namesOf([user, ...teamMemberships, ...channelMemberships]), options);

/**
 * Names each role once, however many owners share it: "a b" and "b c" give `a`, `b` and `c`. An
 * owner without `roles` adds nothing.
 */
const namesOf = (owners: readonly HasRoles[]) => [
  ...new Set(owners.flatMap(({ roles }) => roles?.split(' ').filter(Boolean) ?? [])),
];
