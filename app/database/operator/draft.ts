/*
 * Writes drafts to the `Draft` table, or only prepares the rows when asked to. Drafts are first
 * reduced to one per key, where the last in the list wins, and then go to the operator's general
 * record handling along with the transformer that fills a row. The same key function serves there
 * to build the records' keys, so both steps agree on which drafts are the same.
 */
import { VL_TABLES } from '@/constants/database';
import type { DraftModel } from '@/database/models/draft';
import type { Draft } from '@/types/draft';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { buildDraftKey } from './natural_keys';
import { transformerOf } from './records';

interface HandleDraft {
  drafts: Draft[] | undefined;
  prepareRecordsOnly: boolean;
}

/** Stores drafts. A channel has one draft, and each of its threads has one. */
export async function handleDraft(
  operator: BaseDataOperator,
  { drafts, prepareRecordsOnly }: HandleDraft,
): Promise<DraftModel[]> {
  if (isEmptyInput(drafts, 'drafts', 'handleDraft method')) return [];
  return operator.handleRecords(
    {
      fieldName: 'channel_id',
      buildKeyRecordBy: buildDraftKey,
      transformer: transformDraftRecord,
      createOrUpdateRawValues: [...new Map(drafts.map((draft) => [buildDraftKey(draft), draft])).values()],
      prepareRecordsOnly,
    },
    'handleDraft',
  );
}

/** Fields that the raw record lacks become empty. */
export const transformDraftRecord = transformerOf<DraftModel, Draft>(VL_TABLES.SERVER.DRAFT, (draft, raw) => {
  draft.rootId = raw.root_id ?? '';
  draft.message = raw.message ?? '';
  draft.channelId = raw.channel_id ?? '';
  draft.files = raw.files ?? [];
  draft.metadata = raw.metadata ?? {};
  // A draft without a time counts as changed now. A time of 0 is kept, since `??` replaces only
  // null and undefined.
  draft.updateAt = raw.update_at ?? Date.now();
});
