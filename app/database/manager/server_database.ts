/**
 * What `DatabaseManager` needs to open a server's database. It imports this file on first use, to keep it out of the
 * download before a login.
 */
import { serverMigrations } from '@/database/migration/server';
import * as models from '@/database/models';
import type { Database } from '@/database/objects/database';
import { ServerDataOperator } from '@/database/operator/server_operator';
import { serverSchema } from '@/database/schema/server';

export const serverOptions = { schema: serverSchema, migrations: serverMigrations, models: Object.values(models) };

export const createOperator = (database: Database) => new ServerDataOperator(database);
