export const GALLERY_FOOTER_HEIGHT = 75;

/** The height that a video leaves free on its page, in addition to that of the footer. */
export const VIDEO_INSET = 100;
