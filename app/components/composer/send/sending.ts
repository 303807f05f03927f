import type { IntlShape } from 'react-intl';
import type { Database } from '@/database/objects/database';
import type { DraftPlace } from '@/types/draft';
import type { ApiFileInfo } from '@/types/file';
import type { ApiPostPriority } from '@/types/post';
import type { SendContext } from './send_context';

/** A request to send a draft. */
export interface SendRequest extends DraftPlace {
  database: Database;
  intl: IntlShape;
  /** The text in the field, which may be newer than the stored one. Files and priority are read from the database. */
  value: string;
  /** Is asked before sending, unless there is a question about persistent notifications. */
  confirm?: () => Promise<boolean>;
  /** Whether the conversation isn't on screen. The user then needs an alert if the draft can't be sent yet. */
  isOutOfSight?: boolean;
}

/** A request together with the draft's other values and the channel's settings. */
export interface Sending extends SendRequest {
  /** The text in the database, which may be older than `value`. */
  storedText: string;
  files: readonly ApiFileInfo[];
  /** What was chosen of it and the server still offers. */
  postPriority: ApiPostPriority;
  context: SendContext;
}
