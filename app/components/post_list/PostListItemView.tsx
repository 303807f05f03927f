/*
 * Turns one entry of a post list into its view, chosen by the entry's `type`. Props that concern
 * posts pass through to `PostView`, while the other kinds get just what they need. An edge entry
 * brings its finished content along, so it is returned as it is.
 */
import { useIntl } from 'react-intl';
import { partId } from '@/components/part_id';
import { PostView, type PostViewProps } from '@/components/post/PostView';
import { Screens } from '@/constants';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { getDateForDateLine } from '@/utils/post/post_list';
import { colouredText } from '@/utils/theme/color';
import { CombinedUserActivity } from './activity/CombinedUserActivity';
import { DateSeparator } from './DateSeparator';
import type { Item } from './list_items';
import { Separator } from './Separator';
import { ThreadOverview } from './ThreadOverview';

export interface ItemProps
  extends Pick<PostViewProps, 'location' | 'rootId' | 'highlightPinnedOrSaved' | 'shouldRenderReplyButton' | 'testID'> {
  /**
   * Only a post whose id equals this is highlighted, so undefined highlights none.
   */
  highlightedId?: string;
  shouldShowJoinLeaveMessages?: boolean;
}

export function PostListItemView(props: ItemProps & { item: Item }) {
  // What is taken out here is either used to choose and mark the view or changed before it is
  // passed on. The rest reaches `PostView` untouched.
  const { item, highlightedId, shouldShowJoinLeaveMessages = false, testID, ...ofPosts } = props;
  switch (item.type) {
    case 'post': {
      // In a thread, the first post skips its saved header. `ThreadOverview` shows the saved state
      // below it once there are replies.
      const { id } = item.value.post;
      return (
        <PostView
          {...ofPosts}
          row={item.value}
          highlight={id === highlightedId}
          skipSavedHeader={props.location === Screens.THREAD && id === props.rootId}
          testID={partId(testID, 'post')}
        />
      );
    }
    case 'user-activity':
      return (
        <CombinedUserActivity
          postId={item.value}
          rows={item.entries}
          location={props.location}
          showJoinLeave={shouldShowJoinLeaveMessages}
          testID={partId(testID, 'combined_user_activity')}
        />
      );
    case 'date':
      return <DateSeparator date={getDateForDateLine(item.value)} timezone={item.timezone} />;
    case 'start-of-new-messages':
      return <NewMessagesLine testID={partId(testID, 'new_messages_line')} />;
    case 'thread-overview':
      return <ThreadOverview root={item.root} testID={partId(testID, 'thread_overview')} />;
    // `PostList` adds its footer and header as such entries, and the footer's content may be
    // undefined.
    case 'edge':
      return item.content;
  }
}

function NewMessagesLine({ testID }: { testID?: string }) {
  const text = useIntl().formatMessage({ id: t('posts_view.newMsg'), defaultMessage: 'New Messages' });
  const { centerChannelColor, newMessageSeparator } = useTheme();
  return <Separator text={text} color={colouredText(newMessageSeparator, centerChannelColor)} testID={testID} />;
}
