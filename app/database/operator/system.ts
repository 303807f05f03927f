import { VL_TABLES } from '@/constants/database';
import type { ConfigModel } from '@/database/models/config';
import type { RoleModel } from '@/database/models/role';
import type { SystemModel } from '@/database/models/system';
import type { ApiRole } from '@/types/role';
import { logWarning } from '@/utils/log';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { getUniqueRawsBy, transformerOf } from './records';

const { SERVER } = VL_TABLES;

interface HandleRole {
  roles: ApiRole[] | undefined;
  prepareRecordsOnly: boolean;
}

interface HandleSystem {
  systems: RawSystem[] | undefined;
  prepareRecordsOnly: boolean;
}

interface HandleConfigs {
  configs?: RawConfig[];
  configsToDelete?: RawConfig[];
  prepareRecordsOnly: boolean;
}

export async function handleRole(operator: BaseDataOperator, options: HandleRole): Promise<RoleModel[]> {
  const { roles, prepareRecordsOnly } = options;
  if (isEmptyInput(roles, 'roles', 'handleRole')) return [];
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformRoleRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: roles, key: 'id' }),
      prepareRecordsOnly,
    },
    'handleRole',
  );
}

export async function handleSystem(operator: BaseDataOperator, options: HandleSystem): Promise<SystemModel[]> {
  const { systems, prepareRecordsOnly } = options;
  if (isEmptyInput(systems, 'systems', 'handleSystem')) return [];
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformSystemRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: systems, key: 'id' }),
      prepareRecordsOnly,
    },
    'handleSystem',
  );
}

export async function handleConfigs(operator: BaseDataOperator, options: HandleConfigs): Promise<ConfigModel[]> {
  const { configs = [], configsToDelete = [], prepareRecordsOnly } = options;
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

export const transformRoleRecord = transformerOf<RoleModel, ApiRole>(SERVER.ROLE, (role, raw) => {
  role.name = raw.name;
  role.permissions = raw.permissions;
});

export const transformSystemRecord = transformerOf<SystemModel, RawSystem>(SERVER.SYSTEM, (system, raw) => {
  system.value = raw.value;
});

export const transformConfigRecord = transformerOf<ConfigModel, RawConfig>(SERVER.CONFIG, (config, raw) => {
  config.value = raw.value;
});
