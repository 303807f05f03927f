import type { MouseEvent } from 'react';

/** Props of a View whose press leaves the focus in the text field, as that of a suggestion must. */
export const keepsFocus = { onMouseDown: (event: MouseEvent) => event.preventDefault() };
