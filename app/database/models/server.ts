/*
 * Gives the rows of `ServersSchema`, part of the app's schema, a class with camel-case properties.
 */
import { modelOf } from '@/database/objects/model_of';
import { ServersSchema } from '@/database/schema/app';

export class ServersModel extends modelOf(ServersSchema, {
  dbPath: 'db_path',
  displayName: 'display_name',
  identifier: 'identifier',
  lastActiveAt: 'last_active_at',
  url: 'url',
}) {}
