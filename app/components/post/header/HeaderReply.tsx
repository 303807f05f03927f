import { useIntl } from 'react-intl';
import { Pressable, Text } from 'react-native';
import { fetchAndSwitchToThread } from '@/actions/remote/thread_switch';
import { REPLIES } from '@/components/post/thread/Footer';
import { dimsOnPress } from '@/components/press_feedback';
import { Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { colouredText } from '@/utils/theme/color';

interface Props {
  commentCount: number;
  location: string;
  post: PostModel;
}

/** The button that opens the post's thread. */
export function HeaderReply({ commentCount, location, post }: Props) {
  const styles = getStyleSheet(useTheme());
  const serverUrl = useServerUrl();
  const openThread = usePreventDoubleTap(() => fetchAndSwitchToThread(serverUrl, post.rootId || post.id));
  return (
    <Pressable
      role="button"
      aria-label={useIntl().formatMessage(REPLIES, { count: commentCount })}
      onPress={openThread}
      style={dimsOnPress(styles.button)}
      testID="post_header.reply"
    >
      <GlimmarkIcon name="reply-outline" size={18} style={styles.glyph} />
      {location !== Screens.SEARCH && <Text style={styles.count}>{commentCount}</Text>}
    </Pressable>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, linkColor }) => ({
  // The padding makes the area larger that can be pressed.
  button: { alignItems: 'center', flexDirection: 'row', gap: 2, margin: -8, marginLeft: 'auto', padding: 8 },
  glyph: { color: linkColor },
  count: { ...typography('Body', 75), color: colouredText(linkColor, centerChannelColor) },
}));
