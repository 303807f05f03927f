import { View } from 'react-native';
import { isChannelMentions } from '@/components/markdown/channel_mentions';
import { MarkdownView } from '@/components/markdown/MarkdownView';
import { getMarkdownBlockStyles, getMarkdownTextStyles } from '@/components/markdown/markdown_styles';
import { keyOfRow, type PostRow } from '@/components/post/post_row';
import { Collapsible } from '@/components/post/show_more/Collapsible';
import { Screens } from '@/constants';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { SearchPattern } from '@/utils/markdown/search_patterns';
import { isEdited, isPostPendingOrFailed } from '@/utils/post/post';

interface Props {
  row: PostRow;
  location: string;
  highlight: boolean;
  isReplyPost: boolean;
  layoutWidth: number;
  searchPatterns?: readonly SearchPattern[];
}

/** For pictures whose sizes the server doesn't know. */
const UNMEASURED = {};

/** Draws a post's text. If it is higher than half of the window, only its beginning is shown until it is expanded. */
export function Message({ row, location, highlight, isReplyPost, ...given }: Props) {
  const { post, settings } = row;
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const channelMentions = post.props?.channel_mentions;
  const message = (
    <Collapsible part={keyOfRow(row)} highlight={highlight} share={0.5} text={post.message}>
      <MarkdownView
        baseTextStyle={styles.text}
        blockStyles={getMarkdownBlockStyles(theme)}
        channelId={post.channelId}
        channelMentions={isChannelMentions(channelMentions) ? channelMentions : undefined}
        highlightKeys={settings.highlightKeys}
        imagesMetadata={post.metadata?.images ?? UNMEASURED}
        isEdited={isEdited(post)}
        isReplyPost={isReplyPost}
        isSearchResult={location === Screens.SEARCH}
        isUnsafeLinksPost={Boolean(post.props?.unsafe_links)}
        layoutWidth={given.layoutWidth}
        location={location}
        mentionKeys={settings.mentionKeys}
        postId={post.id}
        searchPatterns={given.searchPatterns}
        textStyles={getMarkdownTextStyles(theme)}
        value={post.message}
      />
    </Collapsible>
  );
  const isPale = isPostPendingOrFailed(post);
  // `pendingPostId` stays after sending, and so does the `View`: the text isn't mounted again.
  if (!isReplyPost && !isPale && !post.pendingPostId) return message;
  return <View style={[isReplyPost && styles.reply, isPale && styles.pale]}>{message}</View>;
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  text: { ...typography('Body', 200), color: centerChannelColor, lineHeight: undefined },
  reply: { paddingRight: 10 },
  pale: { opacity: 0.5 },
}));
