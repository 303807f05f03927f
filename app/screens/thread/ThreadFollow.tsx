import { Pressable, StyleSheet } from 'react-native';
import { map } from 'rxjs';
import { updateThreadFollowing } from '@/actions/remote/thread_following';
import { FormattedText } from '@/components/formatted/FormattedText';
import { FOLLOW, FOLLOWING } from '@/components/post/thread/Footer';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { observeThreadById } from '@/database/queries/thread';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  threadId: string;
  isFollowing: boolean;
}

function ThreadFollowView({ threadId, isFollowing }: Props) {
  const serverUrl = useServerUrl();
  const styles = getStyleSheet(useTheme());
  const toggle = usePreventDoubleTap(() => updateThreadFollowing(serverUrl, threadId, { following: !isFollowing }));
  return (
    <Pressable
      role="button"
      onPress={toggle}
      style={dimsOnPress([styles.frame, isFollowing ? styles.filled : styles.outlined])}
    >
      <TouchMargin size={8} />
      <FormattedText {...(isFollowing ? FOLLOWING : FOLLOW)} style={styles.label} />
    </Pressable>
  );
}

/** The button in the top bar for following and unfollowing a thread. */
export const ThreadFollow = withObservables(['threadId'], ({ database, threadId }) => ({
  isFollowing: observeThreadById(database, threadId).pipe(map((thread) => thread?.isFollowing ?? false)),
}))(ThreadFollowView);

const getStyleSheet = makeStyleSheetFromTheme(({ sidebarHeaderTextColor: color }) => ({
  frame: {
    borderRadius: 4,
    borderWidth: StyleSheet.hairlineWidth,
    marginRight: 12,
    paddingHorizontal: 12,
    paddingVertical: 6,
  },
  outlined: { borderColor: color, opacity: 0.72 },
  filled: { backgroundColor: changeOpacity(color, 0.24), borderColor: 'transparent' },
  label: { ...typography('Heading', 75), color },
}));
