import type { ApiDialogOption } from '@/types/integration';

/** The options of a select field, each with a text and a value. Gives nothing when there is no list. */
export const filterOptions = (options?: readonly Partial<ApiDialogOption>[]): ApiDialogOption[] | undefined =>
  options
    ?.filter(({ text, value }) => text || value)
    .map(({ text = '', value = '' }) => ({ text: text || value, value: value || text }));
