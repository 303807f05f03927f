/*
 * Turns a changing list of drafts into rows that hold all that is shown for each. `readDraft` does
 * the work for one draft: it asks `get` for the records it needs, and what it finds for the
 * channel decides what it asks for next. Without the draft, the session or the priority offer
 * there is no row; the other parts may be missing.
 */
import type { Observable } from 'rxjs';
import type { MarkdownScope } from '@/components/markdown/markdown_scope';
import { readScope } from '@/components/markdown/observe_scope';
import type { PostSettings } from '@/components/post/post_row';
import { CHANNEL_RECORDS, SESSION, USERS } from '@/components/post/rows/row_lookups';
import { General } from '@/constants';
import { LEFT_CHANNEL_ID_START, VL_TABLES } from '@/constants/database';
import type { ChannelModel } from '@/database/models/channel';
import type { DraftModel } from '@/database/models/draft';
import type { SystemModel } from '@/database/models/system';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import { deriveEach, type Get } from '@/database/objects/derive';
import { recordById } from '@/database/objects/lookups';
import { observePriorityOffer } from '@/database/queries/post';
import { namesIn } from '@/utils/markdown/names';
import type { PriorityOffer } from '@/utils/post/post';
import { getUserIdFromChannelName, getUserTimezone } from '@/utils/user/user';

/** All data that a draft's row shows. The object stays the same until any of it changes. */
export interface DraftRow {
  draft: DraftModel;
  /** Undefined once the user has left the channel. */
  channel?: ChannelModel;
  /** Undefined if the device has never known it. */
  channelName?: string;
  /** The other user in a direct message. */
  receiver?: UserModel;
  timezone: string;
  settings: PostSettings;
  priorityOffer: PriorityOffer;
  scope: MarkdownScope;
}

export const observeDraftRows = (database: Database, lists: Observable<readonly DraftModel[]>) =>
  deriveEach(database, lists, readDraft);

const DRAFTS = recordById<DraftModel>(VL_TABLES.SERVER.DRAFT);
const SYSTEM_VALUES = recordById<SystemModel>(VL_TABLES.SERVER.SYSTEM);

/**
 * Gives the offer the shape that `get` takes, so that it is read like the records.
 */
const PRIORITY_OFFER = { observe: observePriorityOffer };

/**
 * `last` is the row that was made before, if any; its scope is handed to `readScope`.
 */
function readDraft({ id, channelId }: DraftModel, get: Get, last?: DraftRow): DraftRow | undefined {
  const draft = get(DRAFTS, id);
  const channel = get(CHANNEL_RECORDS, channelId);
  // The stored name is looked up just when there is no channel record, under the prefix followed
  // by the channel's id.
  const leftName = channel ? undefined : get(SYSTEM_VALUES, `${LEFT_CHANNEL_ID_START}${channelId}`)?.value;
  const session = get(SESSION, '');
  const priorityOffer = get(PRIORITY_OFFER, '');
  // A missing channel is no reason to return here, so drafts for channels that the user has left
  // keep their row.
  if (!draft || !session || !priorityOffer) return undefined;
  const { currentUser, settings } = session;
  // False for a channel that isn't a direct message, which skips the lookup of a user below.
  const partnerId =
    channel?.type === General.DM_CHANNEL && getUserIdFromChannelName(currentUser?.id ?? '', channel.name);
  // `leftName` is tested before `String` is applied, because `String(undefined)` is the text
  // “undefined”, which would keep the header from showing “Unknown channel”.
  return {
    draft,
    channel,
    channelName: channel?.displayName ?? (leftName === undefined ? undefined : String(leftName)),
    settings,
    priorityOffer,
    receiver: partnerId ? get(USERS, partnerId) : undefined,
    timezone: getUserTimezone(currentUser),
    scope: readScope(namesIn([draft.message]), get, last?.scope),
  };
}
