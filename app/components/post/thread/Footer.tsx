/*
 * Draws a row with the participants' pictures, the number of replies and a button to follow the
 * thread or stop following it. All of it comes from the `thread` that is passed in. A press sends
 * the opposite state to the server and changes nothing here, so the button looks different only
 * when `thread` does.
 */
import { Pressable, View } from 'react-native';
import { updateThreadFollowing } from '@/actions/remote/thread_following';
import { FormattedText } from '@/components/formatted/FormattedText';
import type { PostThread } from '@/components/post/post_row';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { UserAvatarsStackView } from '@/components/user/UserAvatarsStackView';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  channelId: string;
  location: string;
  thread: PostThread;
  threadId: string;
}

/**
 * The number is inserted once as it is and once to choose the word: 1 gives `1 reply`, and 5 gives
 * `5 replies`.
 */
export const REPLIES = {
  id: t('threads.replies'),
  defaultMessage: '{count} {count, plural, one {reply} other {replies}}',
};
/**
 * Names the present state, not what a press does: pressing `Following` ends it.
 */
export const FOLLOWING = { id: t('threads.following'), defaultMessage: 'Following' };
export const FOLLOW = { id: t('threads.follow'), defaultMessage: 'Follow' };

/**
 * The line below the first post of a collapsed thread. It shows the participants, the number of replies, and whether
 * the user follows the thread.
 */
export function Footer({ channelId, location, thread, threadId }: Props) {
  const { participants, replyCount, isFollowing } = thread;
  const styles = getStyleSheet(useTheme());
  const serverUrl = useServerUrl();
  // The new state is worked out from the last render, so a second quick press could repeat the
  // request or undo it. The wrapper is there for that.
  const toggle = usePreventDoubleTap(() =>
    updateThreadFollowing(serverUrl, threadId, { following: !isFollowing, showSnackBar: true }),
  );
  return (
    <View style={styles.footer} testID="post_footer">
      {participants.length > 0 && (
        <UserAvatarsStackView channelId={channelId} location={location} style={styles.avatars} users={participants} />
      )}
      {replyCount !== 0 && (
        <View style={styles.replies}>
          <GlimmarkIcon name="reply-outline" size={18} style={styles.glyph} />
          <FormattedText {...REPLIES} values={{ count: replyCount }} style={styles.text} />
        </View>
      )}
      {!isFollowing && <View style={styles.divider} />}
      <Pressable role="button" onPress={toggle} style={dimsOnPress(isFollowing ? styles.following : styles.follow)}>
        <TouchMargin size={FOLLOW_MARGIN} />
        <FormattedText {...(isFollowing ? FOLLOWING : FOLLOW)} style={isFollowing ? styles.activeText : styles.text} />
      </Pressable>
    </View>
  );
}

/**
 * Together with the button's minimum height of 32, the 4 above and 8 below make 44.
 */
const FOLLOW_MARGIN = { bottom: 8, left: 4, right: 12, top: 4 };

const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => {
  const color = changeOpacity(centerChannelColor, 0.64);
  // `as const` keeps the type of `justifyContent` at the literal `center`; as a plain string it
  // wouldn't fit the style type. Both states share these values, so switching keeps the minimum
  // height.
  const button = { justifyContent: 'center', minHeight: 32 } as const;
  // Negative margins cancel paddings of the same size: the label `Follow` starts 12 from the
  // divider, which is just the column gap, although its box reaches 8 further left.
  return {
    footer: { alignItems: 'center', columnGap: 12, flexDirection: 'row', flexWrap: 'wrap', minHeight: 40 },
    avatars: { alignSelf: 'center', marginHorizontal: -6, paddingHorizontal: 6, paddingVertical: 8 },
    replies: { alignItems: 'center', flexDirection: 'row', gap: 4 },
    glyph: { color },
    text: { ...typography('Heading', 75), color },
    activeText: { ...typography('Heading', 75), color: buttonBg },
    divider: { backgroundColor: changeOpacity(centerChannelColor, 0.16), height: 16, width: 1 },
    follow: { ...button, marginLeft: -8, paddingHorizontal: 8 },
    following: { ...button, backgroundColor: changeOpacity(buttonBg, 0.08), borderRadius: 4, paddingHorizontal: 12 },
  };
});
