/*
 * Shows a thread's reply count beside two buttons, one that saves or unsaves the first post and
 * one that opens its options. Everything about the post comes from the `root` row. The component
 * keeps no saved state of its own, so the bookmark changes only when a row with another `isSaved`
 * arrives.
 */
import { Platform } from '@platform/react_native/platform';
import { useIntl } from 'react-intl';
import { Pressable, View } from 'react-native';
import { deleteSavedPost, savePostPreference } from '@/actions/remote/preference';
import { FormattedText } from '@/components/formatted/FormattedText';
import { partId } from '@/components/part_id';
import { POST_OPTIONS_TITLE, useOpenPostOptions } from '@/components/post/options/use_open_post_options';
import type { PostRow } from '@/components/post/post_row';
import { dimsOnPress } from '@/components/press_feedback';
import { Screens } from '@/constants';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

/**
 * The count chooses the plural form: 1 gives "1 reply" and 5 gives "5 replies".
 */
const REPLIES = {
  id: t('thread.repliesCount'),
  defaultMessage: '{repliesCount, number} {repliesCount, plural, one {reply} other {replies}}',
};
const SAVE = { id: t('mobile.post_info.save'), defaultMessage: 'Save' };
const UNSAVE = { id: t('mobile.post_info.unsave'), defaultMessage: 'Unsave' };

/** The line between a thread's first post and its replies. Says how many replies there are. */
export function ThreadOverview({ root, testID }: { root: PostRow; testID?: string }) {
  const { post, isSaved, commentCount: repliesCount } = root;
  const { formatMessage } = useIntl();
  const serverUrl = useServerUrl();
  const styles = getStyleSheet(useTheme());
  const openOptions = usePreventDoubleTap(useOpenPostOptions(Screens.THREAD, { showAddReaction: true }));
  // The action follows `isSaved` as of this render. A second tap before the row has changed would
  // repeat the same action instead of undoing it, which is a reason to hold back double taps.
  const toggleSaved = usePreventDoubleTap(() => (isSaved ? deleteSavedPost : savePostPreference)(serverUrl, post.id));
  // A count of zero draws nothing, not even the border lines. The check has to stay below the
  // hooks: React needs the same hooks in each render, and the count can go from 0 to 1 while this
  // is mounted.
  if (!repliesCount) return null;
  return (
    <View style={styles.row} testID={testID}>
      <FormattedText
        {...REPLIES}
        style={styles.count}
        testID={partId(testID, 'replies_count')}
        values={{ repliesCount }}
      />
      <Pressable
        role="button"
        aria-label={formatMessage(isSaved ? UNSAVE : SAVE)}
        onPress={toggleSaved}
        style={dimsOnPress(styles.button)}
        testID={partId(testID, isSaved ? 'unsave.button' : 'save.button')}
      >
        <GlimmarkIcon
          name={isSaved ? 'bookmark' : 'bookmark-outline'}
          size={24}
          style={isSaved ? styles.saved : styles.glyph}
        />
      </Pressable>
      <Pressable
        role="button"
        aria-label={formatMessage(POST_OPTIONS_TITLE)}
        onPress={() => openOptions(post)}
        style={dimsOnPress(styles.button)}
        testID={partId(testID, 'post_options.button')}
      >
        <GlimmarkIcon
          name={Platform.OS === 'android' ? 'dots-vertical' : 'dots-horizontal'}
          size={24}
          style={styles.glyph}
        />
      </Pressable>
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, linkColor }) => {
  // The count and the glyphs share this colour, except for the bookmark of a saved post, which has
  // the link colour. The count's `flex: 1` takes the free width and so pushes both buttons to the
  // end of the row.
  const color = changeOpacity(centerChannelColor, 0.64);
  return {
    row: {
      alignItems: 'center',
      borderBottomWidth: 1,
      borderColor: changeOpacity(centerChannelColor, 0.1),
      borderTopWidth: 1,
      flexDirection: 'row',
      marginVertical: 8,
      paddingLeft: 16,
      paddingRight: 8,
    },
    count: { ...typography('Body', 200), color, flex: 1 },
    button: { paddingHorizontal: 8, paddingVertical: 10 },
    glyph: { color },
    saved: { color: linkColor },
  };
});
