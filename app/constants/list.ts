/** @public */
export const List = {
  /** When a row counts as seen. */
  VISIBILITY_CONFIG_DEFAULTS: { itemVisiblePercentThreshold: 100, waitForInteraction: true },
  VISIBILITY_SCROLL_DOWN: 'down',
  VISIBILITY_SCROLL_UP: 'up',
} as const;
