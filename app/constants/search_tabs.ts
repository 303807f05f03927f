/** The two kinds of search results. */
export const TabTypes = {
  MESSAGES: 'MESSAGES',
  FILES: 'FILES',
} as const;

export type TabType = keyof typeof TabTypes;
