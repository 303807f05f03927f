/*
 * Draws the round plus button and opens the options menu in a bottom sheet. A press turns the
 * user's rights into both the rows of the sheet and its height. The two are worked out in
 * different places, here and in `PlusMenuList`, and have to agree.
 */
import { useCallback } from 'react';
import { useIntl } from 'react-intl';
import { Pressable } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { ITEM_HEIGHT } from '@/components/sheet/SlideUpPanelItem';
import { TouchMargin } from '@/components/TouchMargin';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { bottomSheet } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { bottomSheetSnapPoint } from '@/utils/device';
import { changeOpacity } from '@/utils/theme/color';
import { PlusMenuList, type PlusMenuProps, SEPARATOR_HEIGHT } from './PlusMenu';

/**
 * Added to the circle of 28 by 28, these margins come to 68 by 68.
 */
const TOUCH_MARGIN = { top: 10, bottom: 30, left: 20, right: 20 };

/** Opens the menu with which the user joins or creates a channel, for example. */
export function PlusButton({ canCreateChannels, canJoinChannels, canInvitePeople }: PlusMenuProps) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const title = formatMessage({ id: t('home.header.plus_menu'), defaultMessage: 'Options' });

  // The callback stays the same between renders until a right, the theme or the title changes.
  const open = useCallback(() => {
    // One object serves both the count and the content, so the sheet's height fits its rows even
    // if the rights change while it is open.
    const rights = { canCreateChannels, canJoinChannels, canInvitePeople };
    // The 1 stands for the direct message, which needs no right. With all three rights there are 4
    // rows, and inviting also adds the separator's height below. A row added to `PlusMenuList`
    // must be counted here too.
    const rows = 1 + Object.values(rights).filter(Boolean).length;
    void bottomSheet({
      closeButtonId: 'close-plus-menu',
      renderContent: () => <PlusMenuList {...rights} />,
      snapPoints: [1, bottomSheetSnapPoint(rows, ITEM_HEIGHT) + (canInvitePeople ? SEPARATOR_HEIGHT : 0)],
      theme,
      title,
    });
  }, [canCreateChannels, canJoinChannels, canInvitePeople, theme, title]);

  return (
    <Pressable
      role="button"
      aria-label={title}
      onPress={usePreventDoubleTap(open)}
      style={dimsOnPress(styles.circle)}
      testID="channel_list_header.plus.button"
    >
      <TouchMargin size={TOUCH_MARGIN} />
      <GlimmarkIcon name="plus" size={18} style={styles.glyph} />
    </Pressable>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ sidebarText }) => ({
  circle: {
    alignItems: 'center',
    backgroundColor: changeOpacity(sidebarText, 0.08),
    borderRadius: 14,
    height: 28,
    justifyContent: 'center',
    marginTop: 4,
    width: 28,
  },
  glyph: { color: changeOpacity(sidebarText, 0.8) },
}));
