/** Whether something can be pointed at without touching it. */
export const hasMouse = () => window.matchMedia('(any-hover: hover)').matches;
