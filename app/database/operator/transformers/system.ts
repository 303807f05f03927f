/*
 * Prepares the rows for roles, for the app's own values and for the configuration. The last two
 * are pairs of a key and a value, with the key as the row's id. Roles are treated differently,
 * since a stored role holds on to its id.
 */
import { VL_TABLES } from '@/constants/database';
import type { ConfigModel } from '@/database/models/config';
import type { RoleModel } from '@/database/models/role';
import type { SystemModel } from '@/database/models/system';
import { prepareBaseRecord, type TransformerArgs } from '@/database/operator/records';
import type { ApiRole } from '@/types/role';

const { SERVER } = VL_TABLES;

/** A value that the app keeps for itself under a fixed key. */
export interface RawSystem {
  id: string;
  value: unknown;
}

/**
 * One entry of the configuration; its value is text, whereas a system value may have any shape.
 */
export interface RawConfig {
  id: string;
  value: string;
}

export const transformRoleRecord = ({ database, value }: TransformerArgs<RoleModel, ApiRole>): RoleModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.ROLE,
    value,
    fieldsMapper: (role) => {
      // With 'a' stored and 'b' in the raw record the row stays 'a'; a new role takes 'b'. Without
      // a raw id nothing is assigned.
      if (value.raw.id) role.id = value.record?.id ?? value.raw.id;
      role.name = value.raw.name;
      // The whole list is replaced, so a permission that the raw role no longer names is gone from
      // the row.
      role.permissions = value.raw.permissions;
    },
  });

export const transformSystemRecord = ({ database, value }: TransformerArgs<SystemModel, RawSystem>): SystemModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.SYSTEM,
    value,
    fieldsMapper: (system) => {
      // The key is the id, and it is written for stored rows too.
      system.id = value.raw.id;
      system.value = value.raw.value;
    },
  });

export const transformConfigRecord = ({ database, value }: TransformerArgs<ConfigModel, RawConfig>): ConfigModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.CONFIG,
    value,
    fieldsMapper: (config) => {
      config.id = value.raw.id;
      config.value = value.raw.value;
    },
  });
