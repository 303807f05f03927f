import { Pressable, StyleSheet, Text } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { ScopedEmoji } from '@/components/markdown/ScopedEmoji';
import { authorNameOf } from '@/components/post/post_author';
import type { PostRow } from '@/components/post/post_row';
import { LONG_PRESS } from '@/components/post/post_styles';
import { useAuthorProfile } from '@/components/post/use_author_profile';
import { dimsOnPress } from '@/components/press_feedback';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { textSized } from '@/theme/typography';
import { getHeaderStyles } from './header_styles';
import { statusEmojiOf } from './status_emoji';

interface Props {
  row: PostRow;
  location: string;
  /** The same handler as the post's, because browsers send touches just below the name to the name. */
  onLongPress: () => void;
}

export function HeaderDisplayName({ row, location, onLongPress }: Props) {
  const { post, author, settings } = row;
  const { name: nameStyle } = getHeaderStyles(useTheme());
  const openProfile = useAuthorProfile(post, location);
  const name = authorNameOf(row);
  if (!name) return <FormattedText id={t('channel_loader.someone')} defaultMessage="Someone" style={nameStyle} />;

  const emojiName = settings.isCustomStatusEnabled ? statusEmojiOf(post, author) : '';
  return (
    <Pressable
      role="button"
      delayLongPress={LONG_PRESS}
      onLongPress={onLongPress}
      onPress={openProfile}
      style={dimsOnPress(styles.name)}
    >
      <Text numberOfLines={1} style={nameStyle} testID="post_header.display_name">
        {name}
      </Text>
      {emojiName !== '' && <ScopedEmoji emojiName={emojiName} size={16} />}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  name: {
    alignItems: 'center',
    flexDirection: 'row',
    gap: 4,
    // The padding makes the area larger that can be pressed, but not over the message below.
    margin: -6,
    marginBottom: 0,
    outlineOffset: -4,
    padding: 6,
    paddingBottom: 0,
    // Takes what the others leave free in the line. They go on in the next one only if this little doesn't remain.
    flexBasis: textSized(110),
    flexGrow: 1,
    flexShrink: 1,
    maxWidth: 'max-content',
  },
});
