/*
 * Shows who has acknowledged a post as a button with a number, and lets the reader add or withdraw
 * their own acknowledgement. On each render the post’s metadata is read into a map of times by
 * user id. The size of that map gives the number, the reader’s own entry decides the colours and
 * what a press does, and the whole map goes to the sheet that a long press opens. Nothing is kept
 * in local state, so the look follows the post.
 */
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { acknowledgePost, unacknowledgePost } from '@/actions/remote/change_post';
import { fetchMissingProfilesByIds } from '@/actions/remote/user';
import type { PostRow } from '@/components/post/post_row';
import { CHIP_MARGIN } from '@/components/post/post_styles';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import type { PostModel } from '@/database/models/post';
import { useServerUrl } from '@/hooks/server_context';
import { useOneRequest } from '@/hooks/use_one_request';
import { t } from '@/i18n/messages';
import { serverNow } from '@/state/server_clock';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { moreThan5minAgo } from '@/utils/post/post';
import { changeOpacity, colouredText } from '@/utils/theme/color';
import { fieldsOf } from '@/utils/values';
import { ACKNOWLEDGEMENTS, openAcknowledgers } from './open_acknowledgers';

interface Props {
  row: PostRow;
  /** The name of the screen whose list contains the post. */
  location: string;
  /** Whether reactions follow in the same row. */
  hasReactions: boolean;
}

const ACKNOWLEDGE = { id: t('post_priority.button.acknowledge'), defaultMessage: 'Acknowledge' };

/** Acknowledges a post, or takes that back within five minutes. A long press lists who has acknowledged it. */
export function Acknowledgements({ row: { post, scope }, location, hasReactions }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const serverUrl = useServerUrl();
  const requests = useOneRequest();
  const times = readAcknowledgements(post);
  const myTime = times.get(scope.currentUserId);
  const isAuthor = post.userId === scope.currentUserId;
  // The author sees a number even when it is 0. Others see the word “Acknowledge” until the first
  // acknowledgement is there.
  const showsCount = isAuthor || times.size > 0;

  const toggle = () => {
    // An acknowledgement made 4 minutes ago can be taken back, one made 6 minutes ago can’t, and
    // without one the post gets acknowledged. The age is measured with serverNow for this server
    // instead of the device’s own time.
    if (isAuthor || (myTime && moreThan5minAgo(myTime, serverNow(serverUrl)))) return;
    void requests.run(() => (myTime ? unacknowledgePost : acknowledgePost)(serverUrl, post.id));
  };
  const showPeople = () => {
    if (!times.size) return;
    // Neither call is awaited: the sheet opens at once, and people whose profiles were missing
    // appear in it as these arrive.
    void fetchMissingProfilesByIds(serverUrl, [...times.keys()]);
    void openAcknowledgers(intl, theme, { channelId: post.channelId, location, times });
  };
  // The icon and the text share this colour, which has to change together with the background:
  // white belongs on the filled button.
  const color = myTime ? styles.onFilled : styles.onPale;
  return (
    <>
      <Pressable
        role="button"
        aria-label={showsCount ? `${intl.formatMessage(ACKNOWLEDGEMENTS)}: ${times.size}` : undefined}
        aria-pressed={Boolean(myTime)}
        onLongPress={showPeople}
        onPress={toggle}
        style={dimsOnPress([styles.button, Boolean(myTime) && styles.filled])}
      >
        <TouchMargin size={CHIP_MARGIN} />
        <GlimmarkIcon name="check-circle-outline" size={24} style={color} />
        <Text style={[styles.text, color]}>{showsCount ? times.size : intl.formatMessage(ACKNOWLEDGE)}</Text>
      </Pressable>
      {hasReactions && <View style={styles.divider} />}
    </>
  );
}

/** Returns the times of the acknowledgements by user id, earliest first. */
function readAcknowledgements({ metadata }: PostModel): ReadonlyMap<string, number> {
  // The metadata isn’t trusted to have the right form. Without an array the map stays empty, and
  // an entry such as null, or one whose time is the text “now”, is skipped while the rest still
  // count. A Map keeps the order of insertion, so people appear in the order of the list. If a
  // user occurs twice, the later time replaces the earlier one, and the user counts once.
  const { acknowledgements } = fieldsOf(metadata);
  const times = new Map<string, number>();
  for (const entry of Array.isArray(acknowledgements) ? acknowledgements : []) {
    const { user_id, acknowledged_at } = fieldsOf(entry);
    if (typeof user_id === 'string' && typeof acknowledged_at === 'number') times.set(user_id, acknowledged_at);
  }
  return times;
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, onlineIndicator }) => ({
  button: {
    alignItems: 'center',
    backgroundColor: changeOpacity(onlineIndicator, 0.12),
    borderRadius: 4,
    flexDirection: 'row',
    gap: 4,
    minHeight: 32,
    paddingHorizontal: 8,
  },
  filled: { backgroundColor: onlineIndicator },
  text: typography('Body', 100, 'SemiBold'),
  onPale: { color: colouredText(onlineIndicator, centerChannelColor) },
  onFilled: { color: '#fff' },
  divider: { backgroundColor: changeOpacity(centerChannelColor, 0.16), height: 32, marginHorizontal: 2, width: 1 },
}));
