export const SIDE_MARGIN = 20;

/** On a tablet the screens don't grow beyond it. */
export const MAX_WIDTH = 640;

export const column = { alignSelf: 'center', maxWidth: MAX_WIDTH, width: '100%' } as const;
