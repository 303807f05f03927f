import { Pressable, StyleSheet, Text } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { ScopedEmoji } from '@/components/markdown/ScopedEmoji';
import { authorNameOf } from '@/components/post/post_author';
import type { PostRow } from '@/components/post/post_row';
import { LONG_PRESS } from '@/components/post/post_styles';
import { useAuthorProfile } from '@/components/post/use_author_profile';
import { dimsOnPress } from '@/components/press_feedback';
import { useWindowDimensions } from '@/hooks/device';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { textSized } from '@/theme/typography';
import { getHeaderStyles } from './header_styles';
import { statusEmojiOf } from './status_emoji';

interface Props {
  row: PostRow;
  location: string;
  /** Whether to leave more space for the number of replies. */
  isReplyWide: boolean;
  /** The same handler as the post's, because browsers send touches just below the name to the name. */
  onLongPress: () => void;
}

export function HeaderDisplayName({ row, location, isReplyWide, onLongPress }: Props) {
  const { post, author, settings } = row;
  const { name: nameStyle } = getHeaderStyles(useTheme());
  const { width, height } = useWindowDimensions();
  const openProfile = useAuthorProfile(post, location);
  const name = authorNameOf(row);
  if (!name) return <FormattedText id={t('channel_loader.someone')} defaultMessage="Someone" style={nameStyle} />;

  const emojiName = settings.isCustomStatusEnabled ? statusEmojiOf(post, author) : '';
  const widths = width > height ? landscape : portrait;
  return (
    <Pressable
      role="button"
      delayLongPress={LONG_PRESS}
      onLongPress={onLongPress}
      onPress={openProfile}
      style={dimsOnPress(isReplyWide ? widths.narrow : widths.wide)}
    >
      <Text numberOfLines={1} style={nameStyle} testID="post_header.display_name">
        {name}
      </Text>
      {emojiName !== '' && <ScopedEmoji emojiName={emojiName} size={16} />}
    </Pressable>
  );
}

const line = {
  alignItems: 'center',
  flexDirection: 'row',
  gap: 4,
  // The padding makes the area larger that can be pressed, but not over the message below.
  margin: -6,
  marginBottom: 0,
  outlineOffset: -4,
  padding: 6,
  paddingBottom: 0,
} as const;
/** A large text may take more than its share, since what follows has room in the next line. */
const atMost = (share: `${number}%`) => ({ ...line, maxWidth: `max(${share}, min(100%, ${textSized(110)}))` }) as const;
const portrait = StyleSheet.create({ wide: atMost('60%'), narrow: atMost('50%') });
const landscape = StyleSheet.create({ wide: atMost('80%'), narrow: atMost('70%') });
