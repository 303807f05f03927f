import { useIntl } from 'react-intl';
import { Text } from 'react-native';
import { MarkdownView } from '@/components/markdown/MarkdownView';
import { getMarkdownTextStyles } from '@/components/markdown/markdown_styles';
import { keyOfRow, type PostRow } from '@/components/post/post_row';
import { Collapsible } from '@/components/post/show_more/Collapsible';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { sentenceOf } from './sentences';

interface Props {
  row: PostRow;
  location: string;
  /** Whether the post has the background of a mention. */
  highlight: boolean;
}

/** Draws what the server has recorded. That may hold what others have written, such as a header, and be as long. */
export function SystemMessage({ row, location, highlight }: Props) {
  const { post, author, settings } = row;
  const intl = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const sentence = sentenceOf(post, author?.username, { hideGuestTags: settings.hideGuestTags });
  if (sentence === null) return null;
  const text = sentence ? intl.formatMessage(sentence.message, sentence.values) : post.message;
  return (
    <Collapsible part={keyOfRow(row)} highlight={highlight} share={0.5} text={text}>
      {sentence?.isPlain ? (
        <Text style={styles.text}>{text}</Text>
      ) : (
        <MarkdownView
          baseTextStyle={styles.text}
          channelId={post.channelId}
          disableGallery
          location={location}
          textStyles={getMarkdownTextStyles(theme)}
          value={text}
        />
      )}
    </Collapsible>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  text: { ...typography('Body', 200), color: changeOpacity(centerChannelColor, 0.6) },
}));
