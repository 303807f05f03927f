import { attempt, type FetchOptions } from '@/actions/attempt';
import { about, storeLatestAnswer } from '@/actions/order';
import type { GroupLabel } from '@/client/rest/metrics';
import { General } from '@/constants';
import { queryRolesByNames } from '@/database/queries/role_rows';
import type { ApiRole } from '@/types/role';
import { askInSlices } from '@/utils/async/slices';

/** Role names, separated by blanks. */
interface HasRoles {
  roles?: string;
}

/** Fetches the roles that aren't stored yet. */
export const fetchRolesIfNeeded = (
  serverUrl: string,
  roleNames: string[],
  { fetchOnly = false, groupLabel }: FetchOptions = {},
) =>
  attempt('error on fetchRolesIfNeeded', serverUrl, async (server) => {
    const none: ApiRole[] = [];
    const names = roleNames.filter(Boolean);
    if (!names.length) return { roles: none };
    const { client, database, operator } = server;
    const stored = await queryRolesByNames(database, names).fetch();
    const missing = names.filter((name) => !stored.some((role) => role.name === name));
    if (!missing.length) return { roles: none };
    const roles = await askInSlices(missing, General.MAX_GET_ROLES_BY_NAMES, (slice) =>
      client.getRolesByNames(slice, groupLabel),
    );
    if (!fetchOnly) await operator.handleRole({ roles, prepareRecordsOnly: false });
    return { roles };
  });

interface FetchRolesOptions extends FetchOptions {
  teamMemberships?: readonly HasRoles[];
  channelMemberships?: readonly HasRoles[];
}

/** Fetches the roles of memberships, as far as they aren't stored. */
export const fetchRoles = (
  serverUrl: string,
  { teamMemberships = [], channelMemberships = [], fetchOnly = false }: FetchRolesOptions = {},
) => fetchRolesIfNeeded(serverUrl, namesOf([...teamMemberships, ...channelMemberships]), { fetchOnly });

/** Fetches the roles of the user and of their memberships anew: they may allow something else than before. */
export const refreshRoles = (serverUrl: string, owners: readonly HasRoles[], groupLabel?: GroupLabel) =>
  attempt('error on refreshRoles', serverUrl, async ({ client, operator }) => {
    await storeLatestAnswer(serverUrl, about.roles(), {
      ask: () =>
        askInSlices(namesOf(owners), General.MAX_GET_ROLES_BY_NAMES, (names) =>
          client.getRolesByNames(names, groupLabel),
        ),
      store: (roles) => operator.handleRole({ roles, prepareRecordsOnly: false }),
    });
    return {};
  });

const namesOf = (owners: readonly HasRoles[]) => [
  ...new Set(owners.flatMap(({ roles }) => roles?.split(' ').filter(Boolean) ?? [])),
];
