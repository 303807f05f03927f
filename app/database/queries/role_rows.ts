/** Reads the stored roles. `role.ts` tells what they allow. */
import { VL_TABLES } from '@/constants/database';
import type { RoleModel } from '@/database/models/role';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { findRow } from './shared';

const roleRows = (database: Database) => database.get<RoleModel>(VL_TABLES.SERVER.ROLE);

export const queryRoles = (database: Database) => roleRows(database).query();

/**
 * A name without a stored role matches no row, so the result can be shorter than the list of
 * names.
 */
export const queryRolesByNames = (database: Database, names: string[]) =>
  roleRows(database).query(where('name', oneOf(names)));

/**
 * A failed read is logged and looks to the caller like a missing role.
 */
export const getRoleById = (database: Database, id: string): Promise<RoleModel | undefined> =>
  findRow(roleRows(database), id);
