import type { IntlShape } from 'react-intl';
import type { Database } from '@/database/objects/database';
import type { ApiFileInfo } from '@/types/file';
import type { ApiPostPriority } from '@/types/post';
import type { SendContext } from './send_context';

/** Somebody wants a draft sent. */
export interface SendRequest {
  serverUrl: string;
  database: Database;
  intl: IntlShape;
  channelId: string;
  /** "" in a channel. */
  rootId: string;
  /** The text as it was typed. Files and priority are those of the stored draft. */
  value: string;
  /** Changes the text of the field that shows the draft. Without a field, the stored draft is all there is. */
  updateValue?: (change: (text: string) => string) => void;
  /** Asked first, unless persistent notifications have a question of their own. */
  confirm?: () => Promise<boolean>;
}

/** The same, with what the store says at that moment. */
export interface Sending extends SendRequest {
  files: readonly ApiFileInfo[];
  postPriority: ApiPostPriority;
  context: SendContext;
}
