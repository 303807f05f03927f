import { VL_TABLES } from '@/constants/database';
import type { CustomEmojiModel } from '@/database/models/custom_emoji';
import type { Model } from '@/database/objects/model';
import type { ApiCustomEmoji } from '@/types/emoji';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { getUniqueRawsBy, prepareBaseRecord, type TransformerArgs } from './records';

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
  const isRemade = ({ raw, record }: (typeof updateRaws)[number]) => Boolean(raw.id) && record?.id !== raw.id;
  const remade = updateRaws.filter(isRemade);
  const models = operator.prepareRecords({
    createRaws: [...createRaws, ...remade.map(({ raw }) => ({ raw }))],
    updateRaws: updateRaws.filter((pair) => !isRemade(pair)),
    deleteRaws: remade.flatMap(({ record }) => record ?? []),
    transformer: transformCustomEmojiRecord,
  });
  if (!prepareRecordsOnly) await operator.batchRecords(models, 'handleCustomEmojis');
  return models;
}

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
      if (!value.record && value.raw.id) emoji.id = value.raw.id;
      emoji.name = value.raw.name;
    },
  });
