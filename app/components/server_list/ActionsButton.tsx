/*
 * Renders a small icon button that hands its press to the caller, who opens the row with it.
 * Whether there is a mouse picks the base style: visible in the row's layout, or transparent and
 * laid over the row's end. Focus or hovering then adds a tint and full opacity.
 */
import { hasMouse } from '@platform/device/pointer';
import { useIntl } from 'react-intl';
import { Pressable } from 'react-native';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

/** Shows a row's actions without swiping. On a touch screen only keyboards and screen readers can use it. */
export function ActionsButton({ onPress }: { onPress: () => void }) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // The `seen` style comes after this one in the array, so its opacity of 1 wins over the 0 of
  // `hidden` once the button has focus.
  const look = hasMouse() ? styles.button : styles.hidden;
  return (
    <Pressable
      role="button"
      aria-label={formatMessage({ id: t('swipe_row.actions'), defaultMessage: 'Show actions' })}
      onPress={onPress}
      style={({ focused, hovered }) => [look, (focused || hovered) && styles.seen]}
    >
      <GlimmarkIcon name="dots-vertical" size={20} color={changeOpacity(theme.centerChannelColor, 0.64)} />
    </Pressable>
  );
}

/**
 * In `hidden`, the top edge sits at 50% and is pulled up by 20, half the height of 40, which
 * centres the button. Without `pointerEvents: 'none'` it would take the touches meant for the row
 * beneath it.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => {
  const button = { alignItems: 'center', borderRadius: 4, height: 40, justifyContent: 'center', width: 32 } as const;
  return {
    button: { ...button, alignSelf: 'center', marginRight: 8 },
    hidden: {
      ...button,
      marginTop: -20,
      opacity: 0,
      pointerEvents: 'none',
      position: 'absolute',
      right: 8,
      top: '50%',
    },
    seen: { backgroundColor: changeOpacity(centerChannelColor, 0.08), opacity: 1 },
  };
});
