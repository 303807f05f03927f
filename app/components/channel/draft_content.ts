import type { DraftModel } from '@/database/models/draft';

/** Whether a draft has any content. An empty draft may stay in the database, and isn't marked in the list. */
export const hasContent = ({ message, files, metadata }: Pick<DraftModel, 'message' | 'files' | 'metadata'>) =>
  Boolean(message || files?.length || metadata?.priority?.priority);
