/** Added to the height of a bottom sheet's rows: for a title, for a button below them, and on Android. */
export const TITLE_HEIGHT = 46;
export const BUTTON_HEIGHT = 101;
export const BOTTOM_SHEET_ANDROID_OFFSET = 12;
/** The room below the line under a sheet's title. */
export const TITLE_SEPARATOR_MARGIN = 12;
export const TITLE_SEPARATOR_MARGIN_TABLET = 20;
