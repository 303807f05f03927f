/*
 * Recognises the post of a call by its type and draws it as a phone icon beside the message.
 */
import { Text, View } from 'react-native';
import type { PostRow } from '@/components/post/post_row';
import { PostTypes } from '@/constants/post';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/color';

/**
 * Asks only for a `type`, so it works without a whole post model.
 */
export const isCallsCustomMessage = ({ type }: { type: string }): boolean => type === PostTypes.CUSTOM_CALLS;

/** The post of a call. Calls can't be joined yet, so it only shows its text. */
export function CallsCustomMessage({ row: { post } }: { row: PostRow }) {
  const styles = getStyleSheet(useTheme());
  // The message goes straight into a `Text`, so any Markdown in it appears as typed.
  return (
    <View style={styles.call}>
      <GlimmarkIcon name="phone-in-talk" size={20} style={styles.glyph} />
      <Text style={styles.text}>{post.message}</Text>
    </View>
  );
}

/**
 * `flexShrink` makes a long message wrap beside the icon instead of running past the edge of the
 * row.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  call: { alignItems: 'center', flexDirection: 'row', gap: 8 },
  glyph: { color: changeOpacity(centerChannelColor, 0.56) },
  text: { ...typography('Body', 200), color: centerChannelColor, flexShrink: 1 },
}));
