import { modelOf } from '@/database/objects/model_of';
import { ConfigSchema } from '@/database/schema/server';

export class ConfigModel extends modelOf(ConfigSchema, {
  value: 'value',
}) {}
