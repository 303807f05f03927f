/**
 * The space left and right of the share's content.
 */
export const SIDE_MARGIN = 20;
