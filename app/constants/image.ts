/** The tallest that a picture in a message is drawn, unless its place has a height of its own. */
export const IMAGE_MAX_HEIGHT = 350;
/** Smaller pictures are drawn larger. */
export const IMAGE_MIN_DIMENSION = 50;
/** In pixels, over all frames. A larger animation is never decoded. */
export const MAX_GIF_SIZE = 100 * 1024 * 1024;
/** What a post's margins and avatar take from the window. */
export const VIEWPORT_IMAGE_OFFSET = 70;
export const VIEWPORT_IMAGE_REPLY_OFFSET = 11;
export const VIEWPORT_IMAGE_ATTACHMENT_OFFSET = 31.5;
/** In pixels, of a picture that is shared into a channel. */
export const MAX_RESOLUTION = 7680 * 4320;

export const Images = {
  IMAGE_MAX_HEIGHT,
  IMAGE_MIN_DIMENSION,
  MAX_GIF_SIZE,
  MAX_RESOLUTION,
  VIEWPORT_IMAGE_ATTACHMENT_OFFSET,
  VIEWPORT_IMAGE_OFFSET,
  VIEWPORT_IMAGE_REPLY_OFFSET,
} as const;
