import type { DialogOption } from '@/types/integration';

/** Gives each option of a select field both a text and a value, and drops those that have neither. */
export const filterOptions = (options?: readonly Partial<DialogOption>[]): DialogOption[] | undefined =>
  options
    ?.filter(({ text, value }) => text || value)
    .map(({ text = '', value = '' }) => ({ text: text || value, value: value || text }));
