/*
 * Stores custom emojis, matched by name and not by id. `processRecords` splits the input into new
 * and known names; known names that come with another id are then taken out of the updates and
 * turned into a deletion and a creation.
 */
import { VL_TABLES } from '@/constants/database';
import type { CustomEmojiModel } from '@/database/models/custom_emoji';
import type { Model } from '@/database/objects/model';
import type { BaseDataOperator } from '@/database/operator/base_operator';
import { getUniqueRawsBy } from '@/database/operator/records';
import { transformCustomEmojiRecord } from '@/database/operator/transformers/emoji';
import type { ApiCustomEmoji } from '@/types/emoji';
import { isEmptyInput } from './empty_input';

interface HandleCustomEmojis {
  emojis: Pick<ApiCustomEmoji, 'id' | 'name'>[] | undefined;
  prepareRecordsOnly?: boolean;
}

/** An emoji that was deleted and made again has a new id, by which its picture is found: it gets a new row. */
export async function handleCustomEmojis(
  operator: BaseDataOperator,
  { emojis, prepareRecordsOnly = true }: HandleCustomEmojis,
): Promise<Model[]> {
  if (isEmptyInput(emojis, 'emojis', 'handleCustomEmojis')) return [];
  const { createRaws, updateRaws } = await operator.processRecords<CustomEmojiModel, (typeof emojis)[number]>({
    fieldName: 'name',
    createOrUpdateRawValues: getUniqueRawsBy({ raws: emojis, key: 'name' }),
    tableName: VL_TABLES.SERVER.CUSTOM_EMOJI,
  });
  // A raw emoji without an id can't show that it was made again, so it stays a plain update.
  const isRemade = ({ raw, record }: (typeof updateRaws)[number]) => Boolean(raw.id) && record?.id !== raw.id;
  const remade = updateRaws.filter(isRemade);
  // If `party` is stored with id 1 and arrives with id 2, the old row is deleted and the raw
  // record is passed on without its row, which makes it a creation. Both changes share one list,
  // so they can be written in one batch.
  const models = operator.prepareRecords({
    createRaws: [...createRaws, ...remade.map(({ raw }) => ({ raw }))],
    updateRaws: updateRaws.filter((pair) => !isRemade(pair)),
    deleteRaws: remade.flatMap(({ record }) => record ?? []),
    transformer: transformCustomEmojiRecord,
  });
  if (!prepareRecordsOnly) await operator.batchRecords(models, 'handleCustomEmojis');
  return models;
}
