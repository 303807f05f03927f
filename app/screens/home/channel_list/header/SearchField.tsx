/*
 * Draws a button in the shape of a search field, with a magnifying glass and a hint. Nothing can
 * be typed here: a press hands the translated title and the theme to `findChannels`. Quick second
 * presses are held back by `usePreventDoubleTap`.
 */
import { useCallback } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text } from 'react-native';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { findChannels } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

/** Looks like a text field. A press opens `FindChannels`, which has the real one. */
export function SearchField() {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // The function changes with the language or the theme, so that the screen opens with the current
  // title and colours.
  const open = useCallback(
    () => findChannels(formatMessage({ id: t('find_channels.title'), defaultMessage: 'Find Channels' }), theme),
    [formatMessage, theme],
  );
  return (
    <Pressable
      role="button"
      onPress={usePreventDoubleTap(open)}
      style={({ pressed }) => [styles.field, pressed && styles.pressed]}
      testID="channel_list.search_field.find_channels.button"
    >
      <GlimmarkIcon name="magnify" size={24} style={styles.glyph} />
      <Text numberOfLines={1} style={styles.text}>
        {formatMessage({ id: t('channel_list.find_channels'), defaultMessage: 'Find channels...' })}
      </Text>
    </Pressable>
  );
}

/**
 * `flex: 1` lets the field fill what the unread filter leaves free in the row. `pressed` comes
 * after `field` in the style array, so a press raises the background from 12 to 32 percent. The
 * hint may shrink and stays on one line.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ sidebarText }) => ({
  field: {
    alignItems: 'center',
    backgroundColor: changeOpacity(sidebarText, 0.12),
    borderRadius: 8,
    flex: 1,
    flexDirection: 'row',
    height: textSized(40),
    paddingLeft: 8,
    paddingRight: 4,
  },
  pressed: { backgroundColor: changeOpacity(sidebarText, 0.32) },
  glyph: { color: changeOpacity(sidebarText, 0.72), marginRight: 6 },
  text: { ...typography('Body', 200), color: changeOpacity(sidebarText, 0.72), flexShrink: 1 },
}));
