/*
 * Stores drafts in the local database, matching raw drafts and rows by a key of channel and thread
 * root. By default the models are only prepared, for the caller to batch.
 */
import { VL_TABLES } from '@/constants/database';
import type { DraftModel } from '@/database/models/draft';
import type { BaseDataOperator } from '@/database/operator/base_operator';
import { buildDraftKey } from '@/database/operator/keys';
import { transformDraftRecord } from '@/database/operator/transformers/draft';
import type { Draft } from '@/types/draft';
import { isEmptyInput } from './empty_input';

interface HandleDraft {
  drafts: Draft[] | undefined;
  prepareRecordsOnly?: boolean;
}

/** A channel has one draft, and so has each of its threads. */
export async function handleDraft(
  operator: BaseDataOperator,
  { drafts, prepareRecordsOnly = true }: HandleDraft,
): Promise<DraftModel[]> {
  if (isEmptyInput(drafts, 'drafts', 'handleDraft method')) return [];
  // `channel_id` alone would mix up a channel's draft with those of its threads: the key is `c1-`
  // for channel c1 and `c1-r1` for its thread r1. When two raw drafts share a key, the map keeps
  // the later one.
  return operator.handleRecords(
    {
      fieldName: 'channel_id',
      buildKeyRecordBy: buildDraftKey,
      transformer: transformDraftRecord,
      createOrUpdateRawValues: [...new Map(drafts.map((draft) => [buildDraftKey(draft), draft])).values()],
      tableName: VL_TABLES.SERVER.DRAFT,
      prepareRecordsOnly,
    },
    'handleDraft',
  );
}
