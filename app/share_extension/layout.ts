export const SIDE_MARGIN = 20;

/** The content's greatest width, for tablets. */
export const MAX_WIDTH = 640;

export const column = { alignSelf: 'center', maxWidth: MAX_WIDTH, width: '100%' } as const;
