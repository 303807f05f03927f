/*
 * Draws a small dot at a fixed place over its parent, with a translated label because it has no
 * text that could be read out.
 */
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';

/** The dot below the author's picture, if the post's thread has unread replies. */
export const UnreadDot = () => (
  <View
    role="img"
    aria-label={useIntl().formatMessage({ id: t('postList.scrollToBottom.newReplies'), defaultMessage: 'New replies' })}
    style={getStyleSheet(useTheme()).dot}
    testID="post_unread_dot"
  />
);

/**
 * Half of the size as radius makes the square a circle. The absolute position keeps it from taking
 * room in the layout.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ sidebarTextActiveBorder }) => ({
  dot: {
    backgroundColor: sidebarTextActiveBorder,
    borderRadius: 4,
    bottom: 19,
    height: 8,
    left: 28,
    position: 'absolute',
    width: 8,
  },
}));
