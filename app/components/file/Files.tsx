import { Text, View } from 'react-native';
import type { PostRow } from '@/components/post/post_row';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/color';

interface Props {
  row: PostRow;
  /** The post couldn't be sent. */
  failed: boolean;
  isReplyPost: boolean;
  /** The width that the post's body has measured; 0 when it hasn't. */
  layoutWidth: number;
  location: string;
}

/** The files of a post. They can't be opened yet, so it only lists their names. */
export function Files({ row: { files }, failed }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={[styles.files, failed && styles.failed]}>
      {files.map(({ id, name }) => (
        <View key={id} style={styles.file}>
          <GlimmarkIcon name="paperclip" size={18} style={styles.glyph} />
          <Text numberOfLines={1} style={styles.name}>
            {name}
          </Text>
        </View>
      ))}
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  files: { gap: 4, marginVertical: 4 },
  failed: { opacity: 0.5 },
  file: {
    alignItems: 'center',
    borderColor: changeOpacity(centerChannelColor, 0.16),
    borderRadius: 4,
    borderWidth: 1,
    flexDirection: 'row',
    gap: 8,
    padding: 8,
  },
  glyph: { color: changeOpacity(centerChannelColor, 0.56) },
  name: { ...typography('Body', 100, 'SemiBold'), color: centerChannelColor, flexShrink: 1 },
}));
