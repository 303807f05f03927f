import { PROFILE_PICTURE_SIZE } from '@/constants/view';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { changeOpacity } from '@/utils/theme/color';

/** How many milliseconds a long press takes. */
export const LONG_PRESS = 200;

/** Enlarges the touch area of the chips below a message, which are `CHIP_GAP` apart. */
export const CHIP_GAP = 6;
export const CHIP_MARGIN = { bottom: 6, left: CHIP_GAP / 2, right: CHIP_GAP / 2, top: 6 };

const EDGE = 16;
/** The author's picture is drawn over the left padding, so that the rest of the post is a simple column. */
const AVATAR_COLUMN = PROFILE_PICTURE_SIZE + 10;

export const getPostStyles = makeStyleSheetFromTheme(({ centerChannelColor, mentionHighlightBg }) => {
  const sides = { paddingLeft: EDGE + AVATAR_COLUMN, paddingRight: EDGE };
  return {
    highlight: { backgroundColor: changeOpacity(mentionHighlightBg, 0.5) },
    marked: { backgroundColor: changeOpacity(mentionHighlightBg, 0.2) },
    post: { ...sides, minHeight: PROFILE_PICTURE_SIZE + 18, paddingBottom: 4, paddingTop: 8 },
    continued: { ...sides, paddingBottom: 4, paddingTop: 2 },
    pressed: { backgroundColor: changeOpacity(centerChannelColor, 0.1) },
    avatar: { height: 0, left: -AVATAR_COLUMN, top: 4, width: PROFILE_PICTURE_SIZE },
    pale: { opacity: 0.5 },
  };
});
