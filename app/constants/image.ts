/** The greatest height of a picture in a message, unless the place that draws it sets another. */
export const IMAGE_MAX_HEIGHT = 350;
/** Pictures that are smaller than this are enlarged to it. */
export const IMAGE_MIN_DIMENSION = 50;
/** In pixels, over all frames. A larger GIF is never loaded. */
export const MAX_GIF_SIZE = 100 * 1024 * 1024;
/** The part of the window's width that a post's margins and avatar take. */
export const VIEWPORT_IMAGE_OFFSET = 70;
export const VIEWPORT_IMAGE_REPLY_OFFSET = 11;
export const VIEWPORT_IMAGE_ATTACHMENT_OFFSET = 31.5;
/** The greatest number of pixels of a picture that can be shared into a channel. */
export const MAX_RESOLUTION = 7680 * 4320;
