import { View } from 'react-native';
import { FormattedTime } from '@/components/formatted/FormattedTime';
import { PostPriorityLabel } from '@/components/post/PostPriorityLabel';
import type { PostRow } from '@/components/post/post_row';
import { Screens } from '@/constants';
import { useTheme } from '@/theme/theme_context';
import { isPostEphemeral, isPostPendingOrFailed } from '@/utils/post/post';
import { displayUsername, getUserTimezone } from '@/utils/user/user';
import { EphemeralNote } from './EphemeralNote';
import { HeaderCommentedOn } from './HeaderCommentedOn';
import { HeaderDisplayName } from './HeaderDisplayName';
import { HeaderReply } from './HeaderReply';
import { HeaderTag } from './HeaderTag';
import { getHeaderStyles } from './header_styles';

export interface HeaderProps {
  row: PostRow;
  location: string;
  /** The one to show a label for, or "". */
  priority: string;
  shouldRenderReplyButton?: boolean;
  onLongPress: () => void;
}

/** Who wrote a post, and when. */
export function Header({ row, location, priority, shouldRenderReplyButton = false, onLongPress }: HeaderProps) {
  const { post, currentUser, commentCount, settings } = row;
  const rootPostAuthor = row.isFirstReply ? row.rootPostAuthor : undefined;
  const styles = getHeaderStyles(useTheme());
  const isEphemeral = isPostEphemeral(post);
  const hasComments = !rootPostAuthor && commentCount > 0;
  const leadsToThread = !settings.isCRTEnabled && location !== Screens.THREAD && (!post.rootId || isEphemeral);
  const isPale = isPostPendingOrFailed(post);
  return (
    <>
      <View style={isPale ? [styles.line, styles.pale] : styles.line} testID="post_header">
        <HeaderDisplayName
          row={row}
          location={location}
          isReplyWide={shouldRenderReplyButton || hasComments}
          onLongPress={onLongPress}
        />
        <HeaderTag row={row} />
        <FormattedTime
          value={post.createAt}
          timezone={getUserTimezone(currentUser)}
          isMilitaryTime={settings.isMilitaryTime}
          style={styles.time}
          testID="post_header.date_time"
        />
        {isEphemeral && <EphemeralNote style={styles.time} />}
        {priority !== '' && (
          <View>
            <PostPriorityLabel label={priority} />
          </View>
        )}
        {shouldRenderReplyButton && hasComments && leadsToThread && (
          <HeaderReply commentCount={commentCount} location={location} post={post} />
        )}
      </View>
      {rootPostAuthor && location === Screens.CHANNEL && (
        <HeaderCommentedOn
          locale={currentUser?.locale}
          name={displayUsername(rootPostAuthor, {
            locale: currentUser?.locale,
            teammateNameDisplay: settings.teammateNameDisplay,
          })}
        />
      )}
    </>
  );
}
