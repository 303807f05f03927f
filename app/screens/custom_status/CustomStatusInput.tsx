/*
 * Draws the row in which a custom status is edited, with an emoji button, a text field and, while
 * a status is set, a button that clears it. It keeps no state: the values come from the screen,
 * and a change goes out through a callback and returns as new props. The emoji is chosen in a
 * bottom sheet, which gets `onEmojiPress` directly.
 */
import { useIntl } from 'react-intl';
import { Pressable, StyleSheet, TextInput, View } from 'react-native';
import { EmojiWrapper } from '@/components/emoji/EmojiWrapper';
import { dimsOnPress } from '@/components/press_feedback';
import { ClearButton } from '@/components/user/ClearButton';
import { Screens } from '@/constants';
import { CUSTOM_STATUS_TEXT_CHARACTER_LIMIT } from '@/constants/custom_status';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { openAsBottomSheet } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { getKeyboardAppearanceFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { getBlockStyles } from './block_styles';
import { DEFAULT_EMOJI } from './working_status';

interface Props {
  /**
   * May be empty although a status is set. The default emoji is shown then.
   */
  emoji: string;
  text: string;
  /**
   * Switches the outlined icon to a real emoji, and adds the clear button and the divider below
   * the row.
   */
  isStatusSet: boolean;
  onChangeText: (text: string) => void;
  onEmojiPress: (emojiName: string) => void;
  onClearHandle: () => void;
}

export function CustomStatusInput(props: Props) {
  const { text, isStatusSet } = props;
  const { formatMessage } = useIntl();
  const theme = useTheme();
  // Serves as the field's accessible name too, because a placeholder is no longer visible once
  // there is text.
  const placeholder = formatMessage({ id: t('custom_status.set_status'), defaultMessage: 'Set a custom status' });
  return (
    <>
      <View style={styles.row}>
        <CustomStatusEmoji {...props} />
        <TextInput
          aria-label={placeholder}
          autoCapitalize="none"
          autoCorrect={false}
          keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
          maxLength={CUSTOM_STATUS_TEXT_CHARACTER_LIMIT}
          multiline
          onChangeText={props.onChangeText}
          placeholder={placeholder}
          placeholderTextColor={changeOpacity(theme.centerChannelColor, 0.5)}
          returnKeyType="go"
          style={[styles.field, { color: theme.centerChannelColor }]}
          testID="custom_status.status.input"
          value={text}
        />
        {isStatusSet && (
          <ClearButton
            label={formatMessage({ id: t('custom_status.clear'), defaultMessage: 'Clear status' })}
            handlePress={props.onClearHandle}
            testID="custom_status.status.input.clear.button"
          />
        )}
      </View>
      {isStatusSet && <View style={getBlockStyles(theme).divider} />}
    </>
  );
}

function CustomStatusEmoji({ emoji, isStatusSet, onEmojiPress }: Props) {
  const theme = useTheme();
  const title = useIntl().formatMessage({
    id: t('mobile.custom_status.choose_emoji'),
    defaultMessage: 'Choose an emoji',
  });
  // The guard keeps two quick taps from opening two pickers. The sheet can stay open across
  // renders of the row, so the callback it is given must not rely on values of the render that it
  // came from.
  const openPicker = usePreventDoubleTap(() =>
    openAsBottomSheet({
      closeButtonId: 'close-emoji-picker',
      props: { onEmojiPress },
      screen: Screens.EMOJI_PICKER,
      theme,
      title,
    }),
  );
  return (
    <Pressable role="button" aria-label={title} onPress={openPicker} style={dimsOnPress(styles.emoji)}>
      {isStatusSet ? (
        <EmojiWrapper emojiName={emoji || DEFAULT_EMOJI} size={20} />
      ) : (
        <GlimmarkIcon name="emoticon-happy-outline" size={24} color={changeOpacity(theme.centerChannelColor, 0.64)} />
      )}
    </Pressable>
  );
}

/**
 * In `field`, the font size stands after the spread so that 17 wins over a size from `typography`.
 */
const styles = StyleSheet.create({
  row: { alignItems: 'center', flexDirection: 'row', minHeight: 80, paddingLeft: 4, paddingRight: 8 },
  emoji: { alignItems: 'center', height: 48, justifyContent: 'center', width: textSized(48) },
  field: { ...typography('Body', 200), flex: 1, fontSize: 17, outlineStyle: 'none', paddingVertical: 12 },
});
