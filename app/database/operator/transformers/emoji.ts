/*
 * Fills a custom emoji's row, for which an id and a name are enough.
 */
import { VL_TABLES } from '@/constants/database';
import type { CustomEmojiModel } from '@/database/models/custom_emoji';
import { prepareBaseRecord, type TransformerArgs } from '@/database/operator/records';
import type { ApiCustomEmoji } from '@/types/emoji';

type RawEmoji = Pick<ApiCustomEmoji, 'id' | 'name'>;

export const transformCustomEmojiRecord = ({
  database,
  value,
}: TransformerArgs<CustomEmojiModel, RawEmoji>): CustomEmojiModel =>
  prepareBaseRecord({
    database,
    tableName: VL_TABLES.SERVER.CUSTOM_EMOJI,
    value,
    fieldsMapper: (emoji) => {
      // Only a new row takes the raw id, and only if there is one; a stored emoji can change its
      // name but not its id.
      if (!value.record && value.raw.id) emoji.id = value.raw.id;
      emoji.name = value.raw.name;
    },
  });
