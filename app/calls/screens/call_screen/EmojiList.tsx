/*
 * Draws the stream of reactions as one row of pills, each with an emoji and its count. The array
 * is neither sorted nor shortened here: what doesn't fit is clipped at the right, below a fade.
 * The styles depend on the theme because the fade has to end in the background colour of the
 * calls.
 */
import { Text, View } from 'react-native';
import { ReactionEmoji } from '@/calls/components/ReactionEmoji';
import type { ReactionStreamEmoji } from '@/calls/utils/records';
import { makeCallsTheme } from '@/calls/utils/theme';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';

/** The latest reactions, newest first. Those at the end of the row fade out. */
export function EmojiList({ reactionStream }: { reactionStream: readonly ReactionStreamEmoji[] }) {
  const styles = getStyleSheet(useTheme());
  // The name is the key, so the stream must hold each name at most once. The fade comes last in
  // order to be painted over the pills.
  return (
    <View style={styles.row} testID="call.reactions">
      {reactionStream.map((emoji) => (
        <EmojiPill key={emoji.name} {...emoji} />
      ))}
      <View style={styles.fade} />
    </View>
  );
}

function EmojiPill({ name, literal, count }: ReactionStreamEmoji) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.pill}>
      <ReactionEmoji name={name} literal={literal} maxWidth={120} size={18} />
      <Text style={styles.count}>{count}</Text>
    </View>
  );
}

/**
 * In a row 400 wide the first 300 stay clear and the last 100 fade out. `callsBgRgb` is put inside
 * `rgba()`, so it must be bare channels separated by commas.
 */
const getStyleSheet = makeStyleSheetFromTheme((theme) => {
  const { callsBg, callsBgRgb } = makeCallsTheme(theme);
  return {
    row: { alignItems: 'center', flexDirection: 'row', gap: 6, height: 48, overflow: 'hidden', paddingLeft: 12 },
    fade: {
      backgroundImage: `linear-gradient(to right, rgba(${callsBgRgb},0) 75%, ${callsBg})`,
      height: '100%',
      position: 'absolute',
      right: 0,
      width: '100%',
    },
    pill: {
      alignItems: 'center',
      backgroundColor: 'rgba(255, 255, 255, 0.16)',
      borderRadius: 20,
      flexDirection: 'row',
      gap: 6,
      minHeight: 30,
      paddingHorizontal: 10,
    },
    count: { ...typography('Body', 100, 'SemiBold'), color: 'white' },
  };
});
