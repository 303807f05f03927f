/*
 * Stores one preference of a user as a category, a name and a value, and leads to that user.
 */
import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { PreferenceSchema } from '@/database/schema/server';
import type { UserModel } from './user';

const { USER } = VL_TABLES.SERVER;

/**
 * `value` is mapped as a plain column without JSON parsing, unlike the `value` of `SystemModel`
 * and `GlobalModel`.
 */
export class PreferenceModel extends modelOf(PreferenceSchema, {
  category: 'category',
  name: 'name',
  userId: 'user_id',
  value: 'value',
}) {
  static override associations: Associations = {
    [USER]: belongsTo('user_id'),
  };

  get user() {
    return this.relation<UserModel>(USER, 'user_id');
  }
}
