/*
 * Draws the bar with the text, icon and colour that the configuration has for its `barType`. One
 * hook gives its place and another its lifetime, and both work on the same ref to the outer view.
 * Pressing the button does not call `onAction` at once: the hook keeps it and runs it when this
 * component unmounts. Until then `exit` selects the style in which the bar leaves.
 */
import { useRef } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text, View, type ViewInstance } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { Toast } from '@/components/Toast';
import { MESSAGE_TYPE, SNACK_BAR_CONFIG } from '@/constants/snack_bar';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import type { SnackBarProps } from '@/navigation/snack_bar';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { useBarPlace } from './use_bar_place';
import { FADE_MS, useBarStay } from './use_bar_stay';

interface Props extends SnackBarProps {
  componentId: string;
}

/** Tells the user what was just done, with a button to undo it if that is possible. */
export function SnackBar({ barType, componentId, messageValues, onAction, sourceScreen }: Props) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const bar = useRef<ViewInstance>(null);
  const place = useBarPlace(bar, sourceScreen);
  const { exit, undo } = useBarStay(bar, { componentId, onAction, sourceScreen });
  // What is left after the named fields is the message descriptor for `formatMessage`. The default
  // type makes sure that `styles[type]` finds a background. The button needs both `canUndo` and a
  // given `onAction`.
  const { canUndo, iconName, type = MESSAGE_TYPE.DEFAULT, ...message } = SNACK_BAR_CONFIG[barType];
  return (
    <View
      ref={bar}
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={[styles.bar, place, exit && styles[exit]]}
    >
      <Toast
        animatedStyle={styles.layer}
        iconName={iconName}
        message={formatMessage(message, messageValues)}
        style={[styles.toast, styles[type]]}
        textStyle={styles.text}
      >
        {canUndo && onAction && (
          <Pressable role="button" onPress={undo} style={dimsOnPress(styles.undo)}>
            <Text style={styles.undoText}>{formatMessage({ id: t('snack.bar.undo'), defaultMessage: 'Undo' })}</Text>
          </Pressable>
        )}
      </Toast>
    </View>
  );
}

/**
 * The keys `faded` and `drawn` are the values of `exit`, so they must be renamed together. The
 * transition shares `FADE_MS` with the timer that removes the bar; a longer one would be cut off.
 * The keyframes name only a start, so the bar appears by fading to its own opacity. The negative
 * margins of `undo` let its padding enlarge the touch area without making the bar as much higher:
 * 18 - 8 leaves 10 above and below.
 */
const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  bar: {
    animationDuration: '300ms',
    animationKeyframes: { from: { opacity: 0 } },
    position: 'absolute',
    transitionDuration: `${FADE_MS}ms`,
    transitionProperty: 'opacity, transform',
  },
  faded: { opacity: 0 },
  drawn: { opacity: 0, transform: [{ translateY: 100 }] },

  layer: { opacity: 1 },
  toast: { borderRadius: 9, width: '100%' },
  default: { backgroundColor: theme.centerChannelColor },
  error: { backgroundColor: theme.errorTextColor },
  success: { backgroundColor: theme.onlineIndicator },
  text: { color: theme.centerChannelBg },
  undo: { marginRight: -16, marginVertical: -8, paddingHorizontal: 16, paddingVertical: 18 },
  undoText: { ...typography('Body', 100, 'SemiBold'), color: theme.centerChannelBg },
}));
