/*
 * Chooses a single icon for a channel by priority. An unsent message beats everything, then comes
 * a glyph for an archived, drafted, shared, private or open channel, then the number of members in
 * a group message, and last the avatar of a direct message. getGlyph returns undefined where it
 * has no glyph, and that is what lets the later cases have their turn. Glyphs and the member count
 * take their colours from the same style sheet, where unread channels stand out unless they are
 * muted.
 */
import { type StyleProp, Text, View, type ViewStyle } from 'react-native';
import { partId } from '@/components/part_id';
import { General } from '@/constants';
import type { GlyphName } from '@/constants/glyphs';
import type { UserModel } from '@/database/models/user';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { fixedSize, typography } from '@/theme/typography';
import type { ApiChannelType } from '@/types/channel';
import { changeOpacity } from '@/utils/theme/color';
import { DmAvatar } from './DmAvatar';
import { UnsentIcon } from './UnsentIcon';

interface Props {
  type: ApiChannelType;
  shared?: boolean;
  size?: number;
  isArchived?: boolean;
  hasDraft?: boolean;
  /** Whether a message couldn't be sent. */
  hasUnsent?: boolean;
  isUnread?: boolean;
  isMuted?: boolean;
  isActive?: boolean;
  isOnCenterBg?: boolean;
  /** How many members a group message has, including the user. */
  membersCount?: number;
  /** The id of the other member of a direct message, who may not be in the database yet. */
  teammateId?: string;
  teammate?: UserModel;
  style?: StyleProp<ViewStyle>;
  testID?: string;
}

/** Shows what type of channel it is, or that it has a draft or an unsent message. */
export function ChannelIcon(props: Props) {
  const { type, isMuted, isOnCenterBg, size = 12 } = props;
  const styles = getStyleSheet(useTheme());
  // Returns before the muted style is added, so the sign of an unsent message isn't dimmed in a
  // muted channel.
  if (props.hasUnsent) {
    return (
      <View style={[{ width: size }, props.style]}>
        <UnsentIcon testID={partId(props.testID, 'unsent')} />
      </View>
    );
  }
  // The muted opacity comes after the caller's style and so wins over an opacity given there.
  const style = [props.style, isMuted && styles.muted];
  const glyph = getGlyph(props);
  // Comes before the checks of the type, so a group or direct message that is archived or has a
  // draft shows that glyph instead of its count or avatar.
  if (glyph) return <GlimmarkIcon {...glyph} size={size} style={[styles[getGlyphColor(props)], style]} />;
  if (type === General.GM_CHANNEL) return <MembersCount {...props} size={size} style={style} />;
  // A type that none of the cases knows draws nothing.
  if (type !== General.DM_CHANNEL) return null;
  return (
    <DmAvatar
      author={props.teammate}
      authorId={props.teammateId}
      isOnCenterBg={isOnCenterBg}
      size={size}
      style={style}
    />
  );
}

/**
 * The order of the checks is the priority. An archived private channel with a draft shows the
 * archive, a private one with a draft shows the pencil, and the lock is left for a private channel
 * that is neither archived, drafted nor shared.
 */
function getGlyph({
  type,
  shared,
  isArchived,
  hasDraft,
  testID,
}: Props): { name: GlyphName; testID?: string } | undefined {
  if (isArchived) return { name: 'archive-outline', testID: partId(testID, 'archive') };
  if (hasDraft) return { name: 'pencil-outline', testID: partId(testID, 'draft') };
  const isPrivate = type === General.PRIVATE_CHANNEL;
  if (shared) {
    return isPrivate
      ? { name: 'circle-multiple-outline-lock', testID: 'channel_icon.shared_private' }
      : { name: 'circle-multiple-outline', testID: 'channel_icon.shared_open' };
  }
  if (isPrivate) return { name: 'lock-outline', testID: partId(testID, 'private') };
  // Undefined stands for group and direct messages, which ChannelIcon draws in other ways.
  return type === General.OPEN_CHANNEL ? { name: 'globe', testID: partId(testID, 'public') } : undefined;
}

/**
 * Returns a key of the style sheet below, so the names must match. `isActive` counts only on the
 * sidebar, where it beats unread. An unread but muted channel there gets 'quiet', and ChannelIcon
 * dims it further with the muted opacity.
 */
function getGlyphColor({ isOnCenterBg, isUnread, isMuted, isActive }: Props) {
  const isNews = isUnread && !isMuted;
  if (isOnCenterBg) return isNews ? 'newsOnCenterBg' : 'onCenterBg';
  if (isActive) return 'active';
  return isNews ? 'news' : 'quiet';
}

/** Shows how many others are in a group message. Draws nothing until the members are in the database. */
function MembersCount({ size, style, membersCount = 0, ...props }: Props & { size: number }) {
  const { isUnread, isMuted, isActive, isOnCenterBg } = props;
  const styles = getStyleSheet(useTheme());
  const isNews = isUnread && !isMuted;
  // The user is part of membersCount, so 4 members show as 3. The default of 0 gives -1, and then
  // only the number is left out: the box keeps its size, so the row doesn't shift when the members
  // arrive.
  const others = membersCount - 1;
  // In both style arrays later entries win: the center background beats active, and active beats
  // unread. The caller's style is last on the box, so it can override the size.
  return (
    <View
      style={[
        styles.box,
        isNews && styles.newsBox,
        isActive && styles.activeBox,
        isOnCenterBg && styles.boxOnCenterBg,
        { height: size, width: size },
        style,
      ]}
    >
      <Text
        numberOfLines={1} // also prevents the browser from drawing the space before the number
        style={[
          styles.count,
          isNews && styles.news,
          isActive && styles.active,
          isOnCenterBg && (isUnread ? styles.newsOnCenterBg : styles.onCenterBg),
          { fontSize: `${size - 12}px` },
        ]}
        testID={partId(props.testID, 'gm_member_count')}
      >
        {others > 0 && `${others} `}
      </Text>
    </View>
  );
}

/**
 * The boxes use weaker tints of the colours that the texts have. The font size in `count` is only
 * a start, as MembersCount replaces it with one that depends on the icon: a size of 24 gives 12px.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, sidebarText, sidebarUnreadText }) => ({
  quiet: { color: changeOpacity(sidebarText, 0.4) },
  news: { color: sidebarUnreadText },
  active: { color: sidebarText },
  onCenterBg: { color: changeOpacity(centerChannelColor, 0.72) },
  newsOnCenterBg: { color: centerChannelColor },
  muted: { opacity: 0.4 },

  box: {
    alignItems: 'center',
    backgroundColor: changeOpacity(sidebarText, 0.16),
    borderRadius: 4,
    justifyContent: 'center',
  },
  newsBox: { backgroundColor: changeOpacity(sidebarUnreadText, 0.3) },
  activeBox: { backgroundColor: changeOpacity(sidebarText, 0.3) },
  boxOnCenterBg: { backgroundColor: changeOpacity(centerChannelColor, 0.3) },
  count: { ...fixedSize(typography('Body', 75, 'SemiBold')), color: sidebarText },
}));
