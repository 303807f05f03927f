import { View } from 'react-native';
import { FormattedTime } from '@/components/formatted/FormattedTime';
import { PostPriorityLabel } from '@/components/post/PostPriorityLabel';
import type { PostRow } from '@/components/post/post_row';
import { Tag } from '@/components/Tag';
import { BotTag } from '@/components/user/BotTag';
import { GuestTag } from '@/components/user/GuestTag';
import { Screens } from '@/constants';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { fromAutoResponder, isFromWebhook, isPostEphemeral, isPostPendingOrFailed } from '@/utils/post/post';
import { displayUsername, getUserTimezone } from '@/utils/user/user';
import { EphemeralNote } from './EphemeralNote';
import { HeaderCommentedOn } from './HeaderCommentedOn';
import { HeaderDisplayName } from './HeaderDisplayName';
import { HeaderReply } from './HeaderReply';
import { getHeaderStyles } from './header_styles';

export interface HeaderProps {
  row: PostRow;
  location: string;
  /** The priority to show a label for, or "". */
  priority: string;
  shouldRenderReplyButton?: boolean;
  onLongPress: () => void;
}

/** The line with a post's author and time. */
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
        <HeaderDisplayName row={row} location={location} onLongPress={onLongPress} />
        <AuthorTag row={row} />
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
          name={displayUsername(rootPostAuthor, {
            locale: currentUser?.locale,
            teammateNameDisplay: settings.teammateNameDisplay,
          })}
        />
      )}
    </>
  );
}

/** Draws the most important tag of a post's author, if there is any. */
function AuthorTag({ row: { post, author, settings } }: { row: PostRow }) {
  if (isFromWebhook(post) || author?.isBot) return <BotTag testID="post_header.bot.tag" />;
  if (author?.isGuest && !settings.hideGuestTags) return <GuestTag testID="post_header.guest.tag" />;
  return fromAutoResponder(post) && <Tag id={t('post_info.auto_responder')} defaultMessage="Automatic Reply" />;
}
