import { StyleSheet, View } from 'react-native';
import { PostView, type PostViewProps } from '@/components/post/PostView';
import { ChannelInfo } from './ChannelInfo';
import type { ChannelLine } from './channel_lines';

interface Props extends Pick<PostViewProps, 'row' | 'location' | 'searchPatterns'> {
  channel?: ChannelLine;
  /** Whether not to mark saved posts, because the list contains only those. */
  skipSavedPostsHighlight?: boolean;
}

/** A post below the name of its channel, for lists with posts of several channels. */
export const PostWithChannelInfo = ({ channel, skipSavedPostsHighlight = false, ...post }: Props) => (
  <View style={styles.row}>
    <ChannelInfo {...channel} />
    <PostView
      {...post}
      highlightPinnedOrSaved={!skipSavedPostsHighlight}
      shouldRenderReplyButton={false}
      showAddReaction={false}
      skipPinnedHeader
      skipSavedHeader={skipSavedPostsHighlight}
      testID="post_with_channel_info.post"
    />
  </View>
);

const styles = StyleSheet.create({ row: { paddingBottom: 8 } });
