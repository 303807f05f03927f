import { attempt, type FetchOptions } from '@/actions/attempt';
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
  user?: HasRoles;
}

/** Fetches the roles of a user and of their memberships, as far as they aren't stored. */
export function fetchRoles(
  serverUrl: string,
  { teamMemberships = [], channelMemberships = [], user, fetchOnly = false, groupLabel }: FetchRolesOptions = {},
) {
  const owners = [user, ...teamMemberships, ...channelMemberships];
  const names = new Set(owners.flatMap((owner) => owner?.roles?.split(' ') ?? []));
  return fetchRolesIfNeeded(serverUrl, [...names], { fetchOnly, groupLabel });
}
