/** Device events that ask the home screen for another tab or pane. */
export const Navigation = {
  /** `{ screen, params? }` */
  NAVIGATE_TO_TAB: 'NAVIGATE_TO_TAB',
  /** The pane to show beside the channel list on tablets, or nothing. */
  NAVIGATION_HOME: 'NAVIGATION_HOME',
  NAVIGATION_SHOW_OVERLAY: 'NAVIGATION_SHOW_OVERLAY',
} as const;
