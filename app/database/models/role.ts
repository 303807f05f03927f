/*
 * Pairs a role's name with its permissions, a list of strings parsed from JSON.
 */
import { json, modelOf } from '@/database/objects/model_of';
import { RoleSchema } from '@/database/schema/server';
import { parsedAs } from './parsed_as';

export class RoleModel extends modelOf(RoleSchema, {
  name: 'name',
  permissions: json('permissions', parsedAs<string[]>),
}) {}
