import type { DraftModel } from '@/database/models/draft';

/** Whether a draft is worth a sign: one may be left with nothing in it. */
export const hasContent = ({ message, files, metadata }: Pick<DraftModel, 'message' | 'files' | 'metadata'>) =>
  Boolean(message || files?.length || metadata?.priority?.priority);
