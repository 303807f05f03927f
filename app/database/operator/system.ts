import { VL_TABLES } from '@/constants/database';
import type { ConfigModel } from '@/database/models/config';
import type { RoleModel } from '@/database/models/role';
import type { SystemModel } from '@/database/models/system';
import type { ApiRole } from '@/types/role';
import { logWarning } from '@/utils/log';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { getUniqueRawsBy, prepareBaseRecord, type TransformerArgs } from './records';

const { SERVER } = VL_TABLES;

interface HandleRole {
  roles: ApiRole[] | undefined;
  prepareRecordsOnly?: boolean;
}

interface HandleSystem {
  systems: RawSystem[] | undefined;
  prepareRecordsOnly?: boolean;
}

interface HandleConfigs {
  configs?: RawConfig[];
  configsToDelete?: RawConfig[];
  prepareRecordsOnly?: boolean;
}

export async function handleRole(operator: BaseDataOperator, options: HandleRole): Promise<RoleModel[]> {
  const { roles, prepareRecordsOnly = true } = options;
  if (isEmptyInput(roles, 'roles', 'handleRole')) return [];
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformRoleRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: roles, key: 'id' }),
      tableName: SERVER.ROLE,
      prepareRecordsOnly,
    },
    'handleRole',
  );
}

export async function handleSystem(operator: BaseDataOperator, options: HandleSystem): Promise<SystemModel[]> {
  const { systems, prepareRecordsOnly = true } = options;
  if (isEmptyInput(systems, 'systems', 'handleSystem')) return [];
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformSystemRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: systems, key: 'id' }),
      tableName: SERVER.SYSTEM,
      prepareRecordsOnly,
    },
    'handleSystem',
  );
}

/** Writes every value that it is given: callers hand over only what has changed. */
export async function handleConfigs(operator: BaseDataOperator, options: HandleConfigs): Promise<ConfigModel[]> {
  const { configs = [], configsToDelete = [], prepareRecordsOnly = true } = options;
  if (!configs.length && !configsToDelete.length) {
    logWarning('An empty or undefined "configs" and "configsToDelete" arrays has been passed to the handleConfigs');
    return [];
  }
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformConfigRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: configs, key: 'id' }),
      deleteRawValues: configsToDelete,
      tableName: SERVER.CONFIG,
      prepareRecordsOnly,
    },
    'handleConfigs',
  );
}

/** A value that the app keeps for itself under a fixed key. */
export interface RawSystem {
  id: string;
  value: unknown;
}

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
      if (value.raw.id) role.id = value.record?.id ?? value.raw.id;
      role.name = value.raw.name;
      role.permissions = value.raw.permissions;
    },
  });

export const transformSystemRecord = ({ database, value }: TransformerArgs<SystemModel, RawSystem>): SystemModel =>
  prepareBaseRecord({
    database,
    tableName: SERVER.SYSTEM,
    value,
    fieldsMapper: (system) => {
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
