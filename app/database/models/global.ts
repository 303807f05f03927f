/*
 * Gives a row's `value` as parsed JSON, with null for a text that can't be parsed.
 */
import { json, modelOf } from '@/database/objects/model_of';
import { GlobalSchema } from '@/database/schema/app';
import { safeParseJSON } from '@/utils/values';

export class GlobalModel extends modelOf(GlobalSchema, {
  value: json('value', (value): unknown => safeParseJSON(value) ?? null),
}) {}
