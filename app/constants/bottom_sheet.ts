/** What those who open a bottom sheet add to the height of its rows: for a title, a button below, and on Android. */
export const TITLE_HEIGHT = 46;
export const BUTTON_HEIGHT = 101;
export const BOTTOM_SHEET_ANDROID_OFFSET = 12;
