/** Whether the device has a mouse or another pointer that can hover. */
export const hasMouse = () => window.matchMedia('(any-hover: hover)').matches;
