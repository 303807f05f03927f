import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo } from '@/database/objects/model';
import { json, modelOf } from '@/database/objects/model_of';
import { DraftSchema } from '@/database/schema/server';
import type { ApiFileInfo } from '@/types/file';
import type { ApiPostMetadata } from '@/types/post';
import { identity } from '@/utils/values';
import { parsedAs } from './parsed_as';

const { CHANNEL, POST } = VL_TABLES.SERVER;

export class DraftModel extends modelOf(DraftSchema, {
  channelId: 'channel_id',
  files: json('files', parsedAs<ApiFileInfo[]>),
  message: 'message',
  rootId: 'root_id',
  metadata: json('metadata', identity<ApiPostMetadata | undefined>),
  updateAt: 'update_at',
}) {
  static override associations: Associations = {
    [CHANNEL]: belongsTo('channel_id'),
    [POST]: belongsTo('root_id'),
  };
}
