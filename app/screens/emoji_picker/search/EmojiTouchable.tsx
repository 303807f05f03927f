/*
 * Draws one search result, an emoji beside its name between colons, and reports the bare name when
 * it is pressed. Its height comes from `RESULT_HEIGHT`, scaled with the text size, so that the
 * list can work out where each row stands.
 */
import { memo } from 'react';
import { Keyboard, Pressable, Text, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { PickerEmoji } from '@/screens/emoji_picker/PickerEmoji';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

/** The height of a result at the normal text size. */
export const RESULT_HEIGHT = 40;

interface Props {
  name: string;
  onEmojiPress: (name: string) => void;
}

/**
 * Memoized, so that a row is left alone when the list renders again with the same name. That works
 * only as long as the caller passes the same `onEmojiPress` function each time.
 */
export const EmojiTouchable = memo(function EmojiTouchable({ name, onEmojiPress }: Props) {
  const styles = getStyleSheet(useTheme());
  const pick = () => {
    // The list lets taps through while the keyboard is open, so the press itself doesn't close it.
    Keyboard.dismiss();
    onEmojiPress(name);
  };
  return (
    <Pressable aria-label={`:${name}:`} onPress={pick} role="button" style={dimsOnPress(styles.row)}>
      <View style={styles.emoji}>
        <PickerEmoji name={name} size={20} />
      </View>
      <Text numberOfLines={1} style={styles.name}>{`:${name}:`}</Text>
    </Pressable>
  );
});

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  row: {
    alignItems: 'center',
    borderBottomColor: changeOpacity(centerChannelColor, 0.2),
    borderBottomWidth: 1,
    flexDirection: 'row',
    gap: 5,
    height: textSized(RESULT_HEIGHT),
    overflow: 'hidden',
    paddingHorizontal: 8,
  },
  emoji: { alignItems: 'center', width: 26 },
  name: { ...typography('Body', 100), color: centerChannelColor, flex: 1, fontSize: 13 },
}));
