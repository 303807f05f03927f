import { VL_TABLES } from '@/constants/database';
import type { CustomEmojiModel } from '@/database/models/custom_emoji';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';

export const queryAllCustomEmojis = (database: Database) =>
  database.get<CustomEmojiModel>(VL_TABLES.SERVER.CUSTOM_EMOJI).query();

export const queryCustomEmojisByName = (database: Database, names: string[]) =>
  queryAllCustomEmojis(database).extend(where('name', oneOf(names)));
