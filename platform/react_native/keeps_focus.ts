import type { MouseEvent } from 'react';

/** Props of a View that can be pressed while the focus stays in the text field, like a suggestion. */
export const keepsFocus = { onMouseDown: (event: MouseEvent) => event.preventDefault() };
