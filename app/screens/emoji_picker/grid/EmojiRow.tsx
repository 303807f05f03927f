/*
 * Draws one row of the emoji grid. It is memoized, so a scroll that renders the list again skips
 * it as long as `names` and `onEmojiPress` stay the same objects.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { TouchableEmoji } from '@/screens/emoji_picker/TouchableEmoji';
import { ROW_HEIGHT } from './sections';

interface Props {
  names: readonly string[];
  columns: number;
  onEmojiPress: (name: string) => void;
}

/** Each cell fills its column, so that every press hits an emoji. */
export const EmojiRow = memo(function EmojiRow({ names, columns, onEmojiPress }: Props) {
  // Divides by the columns, not the names, so a short last row stays aligned: with 8 columns, 3
  // names take 12.5% each.
  const cell = { width: `${100 / columns}%` } as const;
  return (
    <View style={styles.row}>
      {names.map((name) => (
        <TouchableEmoji key={name} name={name} onEmojiPress={onEmojiPress} style={cell} />
      ))}
    </View>
  );
});

const styles = StyleSheet.create({ row: { flexDirection: 'row', height: ROW_HEIGHT } });
