import { useIntl } from 'react-intl';
import { Text } from 'react-native';
import { MarkdownView } from '@/components/markdown/MarkdownView';
import { getMarkdownTextStyles } from '@/components/markdown/markdown_styles';
import type { PostRow } from '@/components/post/post_row';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { sentenceOf } from './sentences';

export function SystemMessage({ row: { post, author, settings }, location }: { row: PostRow; location: string }) {
  const intl = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const sentence = sentenceOf(post, author?.username, { hideGuestTags: settings.hideGuestTags });
  if (sentence === null) return null;
  const text = sentence ? intl.formatMessage(sentence.message, sentence.values) : post.message;
  if (sentence?.isPlain) return <Text style={styles.text}>{text}</Text>;
  return (
    <MarkdownView
      baseTextStyle={styles.text}
      channelId={post.channelId}
      disableGallery
      location={location}
      textStyles={getMarkdownTextStyles(theme)}
      value={text}
    />
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  text: { ...typography('Body', 200), color: changeOpacity(centerChannelColor, 0.6) },
}));
