/*
 * Draws several system posts as one: it merges them into a combined post, turns that post's
 * activity data into sentences, and hands each to `ActivitySentence`. The users of all rows are
 * joined into one scope, which is read both when sentences are chosen and when their markdown is
 * drawn. Users the activity refers to are requested in an effect, so drawing doesn't wait for
 * them.
 */
import { memo, useEffect, useMemo } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, View } from 'react-native';
import { fetchMissingProfilesByIds, fetchMissingProfilesByUsernames } from '@/actions/remote/user';
import { EMPTY_SCOPE, MarkdownScopeContext } from '@/components/markdown/markdown_scope';
import { partId } from '@/components/part_id';
import { useOpenPostOptions } from '@/components/post/options/use_open_post_options';
import { postLabel } from '@/components/post/post_author';
import type { PostRow } from '@/components/post/post_row';
import { getPostStyles, LONG_PRESS } from '@/components/post/post_styles';
import { SystemAvatar } from '@/components/post/system/SystemAvatar';
import { SystemHeader } from '@/components/post/system/SystemHeader';
import { useServerUrl } from '@/hooks/server_context';
import { useTheme } from '@/theme/theme_context';
import { generateCombinedPost, type UserActivity } from '@/utils/post/user_activity';
import { getUserTimezone } from '@/utils/user/user';
import { ActivitySentence } from './ActivitySentence';
import { chooseSentences } from './sentences';

interface Props {
  /** The `value` of the list's item. */
  postId: string;
  /** Sorted from newest to oldest. */
  rows: readonly PostRow[];
  location: string;
  showJoinLeave: boolean;
  testID?: string;
}

/** Combines consecutive posts about people who have joined or left, or were added or removed. */
export const CombinedUserActivity = memo(function CombinedUserActivity(props: Props) {
  const { postId, rows, location, showJoinLeave, testID } = props;
  const intl = useIntl();
  const styles = getPostStyles(useTheme());
  const openOptions = useOpenPostOptions(location);
  // The memo also keeps the arrays in `user_activity` the same between renders. `useMissingUsers`
  // compares them by identity, so a new combined post in each render could request the users
  // again.
  const post = useMemo(
    () =>
      generateCombinedPost(
        postId,
        rows.map((row) => row.post),
      ),
    [postId, rows],
  );
  const scope = useMemo(() => joinScopes(rows), [rows]);
  useMissingUsers(post.props.user_activity);

  const [newest] = rows;
  // The reader and the settings come from the newest row, so nothing can be drawn without one. The
  // return stays below the hooks to keep their order the same.
  if (!newest) return null;
  // With `canDeleteOthers`, a long press opens the options of the combined post, not of a single
  // row. Without it, a long press does nothing.
  const { currentUser, settings, canDeleteOthers } = newest;
  const sentences = chooseSentences(post.props.user_activity.messageData, {
    intl,
    users: scope.users,
    currentUserId: scope.currentUserId,
    currentUsername: currentUser?.username ?? '',
    showJoinLeave,
  });
  return (
    <Pressable
      role="article"
      aria-label={postLabel(intl, newest)}
      delayLongPress={LONG_PRESS}
      onLongPress={() => canDeleteOthers && openOptions(post)}
      style={({ pressed }) => [styles.post, pressed && styles.pressed]}
      testID={partId(testID, postId)}
    >
      <View style={styles.avatar}>
        <SystemAvatar />
      </View>
      <SystemHeader
        createAt={post.create_at}
        isMilitaryTime={settings.isMilitaryTime}
        timezone={getUserTimezone(currentUser)}
      />
      <MarkdownScopeContext value={scope}>
        {sentences.map((sentence) => (
          <ActivitySentence key={sentence.key} sentence={sentence} channelId={post.channel_id} location={location} />
        ))}
      </MarkdownScopeContext>
    </Pressable>
  );
}, hasSameProps);

/** Compares the rows one by one, because the list creates a new array whenever any of its posts changes. */
function hasSameProps({ rows: before, ...one }: Props, { rows, ...other }: Props) {
  // The other props are strings and a boolean, so their JSON is enough to compare them. Rows are
  // compared by identity, so a changed row must be a new object to be drawn again.
  return JSON.stringify(one) === JSON.stringify(other) && rows.every((row, index) => row === before[index]);
}

/**
 * All but `users` comes from the newest row. If rows share a key, the `Map` keeps the value from
 * the last of them, which is the oldest row.
 */
const joinScopes = (rows: readonly PostRow[]) => ({
  ...(rows[0]?.scope ?? EMPTY_SCOPE),
  users: new Map(rows.flatMap(({ scope }) => [...scope.users])),
});

function useMissingUsers({ allUserIds, allUsernames }: UserActivity) {
  const serverUrl = useServerUrl();
  // Neither request is awaited, and an empty array sends none.
  useEffect(() => {
    if (allUserIds.length) void fetchMissingProfilesByIds(serverUrl, allUserIds);
    if (allUsernames.length) void fetchMissingProfilesByUsernames(serverUrl, allUsernames);
  }, [serverUrl, allUserIds, allUsernames]);
}
