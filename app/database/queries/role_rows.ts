/** Reads the stored roles. `role.ts` tells what they allow. */
import { VL_TABLES } from '@/constants/database';
import type { RoleModel } from '@/database/models/role';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';

const roleRows = (database: Database) => database.get<RoleModel>(VL_TABLES.SERVER.ROLE);

export const queryRoles = (database: Database) => roleRows(database).query();

export const queryRolesByNames = (database: Database, names: string[]) =>
  roleRows(database).query(where('name', oneOf(names)));

export async function getRoleById(database: Database, id: string): Promise<RoleModel | undefined> {
  try {
    return await roleRows(database).findOptional(id);
  } catch {
    return undefined;
  }
}
