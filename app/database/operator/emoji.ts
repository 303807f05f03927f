/*
 * Stores custom emojis by name, in two passes. The first sorts the given emojis into new names and
 * names whose id has changed; the second prepares the rows to create and delete, which are then
 * written or just returned.
 */
import { VL_TABLES } from '@/constants/database';
import type { CustomEmojiModel } from '@/database/models/custom_emoji';
import type { Model } from '@/database/objects/model';
import type { ApiCustomEmoji } from '@/types/emoji';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { getUniqueRawsBy, transformerOf } from './records';

interface HandleCustomEmojis {
  emojis: Pick<ApiCustomEmoji, 'id' | 'name'>[] | undefined;
  prepareRecordsOnly: boolean;
}

/**
 * Stores emojis. An emoji that was deleted and made again under the same name has a new id. Its row is replaced, since
 * the id leads to the picture.
 */
export async function handleCustomEmojis(
  operator: BaseDataOperator,
  { emojis, prepareRecordsOnly }: HandleCustomEmojis,
): Promise<Model[]> {
  if (isEmptyInput(emojis, 'emojis', 'handleCustomEmojis')) return [];
  const { createRaws, updateRaws: remade } = await operator.processRecords({
    fieldName: 'name',
    createOrUpdateRawValues: getUniqueRawsBy({ raws: emojis, key: 'name' }),
    transformer: transformCustomEmojiRecord,
    // A raw emoji without an id never replaces a stored row, as there is no other id to change to.
    shouldUpdate: (record, raw) => Boolean(raw.id) && record.id !== raw.id,
  });
  // With 'party' stored as e1 and given as e2, this deletes row e1 and creates e2. Both go into
  // one batch, so the name isn't lost in between.
  const models = operator.prepareRecords({
    createRaws: [...createRaws, ...remade.map(({ raw }) => ({ raw }))],
    deleteRaws: remade.flatMap(({ record }) => record ?? []),
    transformer: transformCustomEmojiRecord,
  });
  if (!prepareRecordsOnly) await operator.batchRecords(models, 'handleCustomEmojis');
  return models;
}

type RawEmoji = Pick<ApiCustomEmoji, 'id' | 'name'>;

export const transformCustomEmojiRecord = transformerOf<CustomEmojiModel, RawEmoji>(
  VL_TABLES.SERVER.CUSTOM_EMOJI,
  (emoji, raw) => {
    emoji.name = raw.name;
  },
);
