/*
 * Fills a draft's row from the raw draft alone, without looking at the stored record or setting an
 * id.
 */
import { VL_TABLES } from '@/constants/database';
import type { DraftModel } from '@/database/models/draft';
import { prepareBaseRecord, type TransformerArgs } from '@/database/operator/records';
import type { Draft } from '@/types/draft';

/** The row becomes what the raw record says: what that lacks is empty. */
export const transformDraftRecord = ({ database, value }: TransformerArgs<DraftModel, Draft>): DraftModel =>
  prepareBaseRecord({
    database,
    tableName: VL_TABLES.SERVER.DRAFT,
    value,
    fieldsMapper: (draft) => {
      const { raw } = value;
      draft.rootId = raw.root_id ?? '';
      draft.message = raw.message ?? '';
      draft.channelId = raw.channel_id ?? '';
      draft.files = raw.files ?? [];
      draft.metadata = raw.metadata ?? {};
      // A draft that brings no time gets the device's clock at the moment the mapper runs; a raw 0
      // is kept as 0.
      draft.updateAt = raw.update_at ?? Date.now();
    },
  });
