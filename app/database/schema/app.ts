/*
 * Defines the three tables of the app's own database and gathers them in one versioned schema.
 */
import { VL_TABLES } from '@/constants/database';
import { type DatabaseSchema, indexed, number, string, tableSchema } from '@/database/objects/schema';

const { APP } = VL_TABLES;

export const InfoSchema = tableSchema(APP.INFO, {
  build_number: string,
  created_at: number,
  version_number: string,
});

export const GlobalSchema = tableSchema(APP.GLOBAL, {
  value: string,
});

export const ServersSchema = tableSchema(APP.SERVERS, {
  db_path: string,
  display_name: string,
  identifier: indexed(string),
  last_active_at: indexed(number),
  url: indexed(string),
});

/**
 * A table defined above belongs to the schema only if it is listed here.
 */
export const schema: DatabaseSchema = { version: 1, tables: [InfoSchema, GlobalSchema, ServersSchema] };
