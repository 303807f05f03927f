import type { IntlShape } from 'react-intl';
import type { Database } from '@/database/objects/database';
import type { DraftPlace } from '@/types/draft';
import type { ApiFileInfo } from '@/types/file';
import type { ApiPostPriority } from '@/types/post';
import type { SendContext } from './send_context';

/** Somebody wants a draft sent. */
export interface SendRequest extends DraftPlace {
  database: Database;
  intl: IntlShape;
  /** The text as it was typed. Files and priority are those of the stored draft. */
  value: string;
  /** Asked first, unless persistent notifications have a question of their own. */
  confirm?: () => Promise<boolean>;
  /** The conversation isn't on screen: nobody would see that the message stands there unsent. */
  isOutOfSight?: boolean;
}

/** The same, with what the store says at that moment. */
export interface Sending extends SendRequest {
  /** The draft's text, which may be older than `value`. */
  storedText: string;
  files: readonly ApiFileInfo[];
  postPriority: ApiPostPriority;
  context: SendContext;
}
