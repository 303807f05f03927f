/*
 * Gives the rows of `InfoSchema` a class with camel-case properties for their columns.
 */
import { modelOf } from '@/database/objects/model_of';
import { InfoSchema } from '@/database/schema/app';

export class InfoModel extends modelOf(InfoSchema, {
  buildNumber: 'build_number',
  createdAt: 'created_at',
  versionNumber: 'version_number',
}) {}
