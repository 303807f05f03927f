/*
 * Gives a row's `value` as the JSON parser returns it, without `GlobalModel`'s fallback to null.
 */
import { json, modelOf } from '@/database/objects/model_of';
import { SystemSchema } from '@/database/schema/server';
import { safeParseJSON } from '@/utils/values';

export class SystemModel extends modelOf(SystemSchema, {
  value: json('value', safeParseJSON),
}) {}
