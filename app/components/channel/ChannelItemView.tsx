/*
 * Draws one channel's row from its props, without reading the database itself. It first works out
 * the row's state, such as unread, active or archived, and then uses the same values for the
 * screen reader's label, the styles and the icon, so that these agree. The channel may be a stored
 * model or an object from the server, which is why some fields are looked up under two spellings.
 */
import { useIntl } from 'react-intl';
import { Pressable, View } from 'react-native';
import { Badge } from '@/components/Badge';
import { partId } from '@/components/part_id';
import { dimsOnPress } from '@/components/press_feedback';
import { presenceText } from '@/components/user/presence';
import { General } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { UserModel } from '@/database/models/user';
import { useIsTablet } from '@/hooks/device';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import type { ApiChannel } from '@/types/channel';
import { isDMorGM } from '@/utils/channel/channel';
import { getUserIdFromChannelName, isBot } from '@/utils/user/user';
import { ChannelBody } from './ChannelBody';
import { ChannelIcon } from './ChannelIcon';
import { getRowLabel } from './channel_item_label';
import { getStyleSheet, textStyle } from './channel_item_styles';

export interface ChannelItemViewProps {
  channel: ChannelModel | ApiChannel;
  onPress: (channel: ChannelModel | ApiChannel) => void;
  isOnCenterBg?: boolean;
  /** Whether the row is in the home screen's channel list. */
  isOnHome?: boolean;
  /** Whether to add the name that follows "~" in a mention. Direct and group messages have none. */
  showChannelName?: boolean;
  testID?: string;

  /**
   * From here on the props describe the channel's state. `ChannelItem` fills them from its
   * streams; a list that draws this view directly has to pass them itself.
   */
  currentUserId: string;
  isUnread?: boolean;
  mentionsCount?: number;
  isMuted?: boolean;
  hasDraft?: boolean;
  /** Whether a message couldn't be sent. */
  hasUnsent?: boolean;
  /** Whether this is the current channel. It is only highlighted on tablets, where the channel is beside the list. */
  isActive?: boolean;
  hasCall?: boolean;
  teamDisplayName?: string;
  /** How many members a group message has, including the user. */
  membersCount?: number;
  /** The other member of a direct message, if they are in the database. */
  teammate?: UserModel;
  isCustomStatusEnabled?: boolean;
}

/**
 * `channel`, `onPress` and `mentionsCount` are taken out of `props`, so spreading `props` below
 * doesn't pass them to the icon and the body.
 */
export function ChannelItemView({ channel, onPress, mentionsCount = 0, ...props }: ChannelItemViewProps) {
  const { isOnCenterBg, isOnHome, isMuted, teamDisplayName, teammate } = props;
  const intl = useIntl();
  const styles = getStyleSheet(useTheme());
  const isTablet = useIsTablet();
  const testID = partId(props.testID, channel.name);
  // Mentions alone make a row unread: a count of 3 gives a bold name even if `isUnread` is
  // missing, unless the channel is muted.
  const isUnread = props.isUnread || mentionsCount > 0;
  const isActive = props.isActive && isTablet;
  // The time of archiving, or 0 for a channel in use.
  const isArchived = ('deleteAt' in channel ? channel.deleteAt : channel.delete_at) > 0;
  const isDirect = channel.type === General.DM_CHANNEL;
  // Undefined for other types, so the comparison in the next line can only hold for a direct
  // message. For `me__me` it does, and the name gets "(you)".
  const teammateId = isDirect ? getUserIdFromChannelName(props.currentUserId, channel.name) : undefined;
  const displayName = useDisplayName(channel, { isWithOneself: teammateId === props.currentUserId });
  const handle = props.showChannelName && !isDMorGM(channel) ? channel.name : '';
  // The count includes the user, so 5 members give 4 others. An unknown count gives -1, which the
  // label leaves out like 0.
  const others = channel.type === General.GM_CHANNEL ? (props.membersCount ?? 0) - 1 : 0;
  const presence = teammate && !isBot(teammate) && teammate.status && intl.formatMessage(presenceText(teammate.status));
  // This label stands in for the row's contents in a screen reader, so whatever the icons tell has
  // to be said here too. An unsent message hides the draft, and "unread" is said only when there
  // is no number of mentions to say it.
  const label = getRowLabel(intl, {
    texts: [others > 0 && `${others}`, displayName, handle && `~${handle}`, teamDisplayName],
    mentionsCount,
    presence,
    hasCall: props.hasCall,
    hasDraft: props.hasDraft && !props.hasUnsent,
    hasUnsent: props.hasUnsent,
    isArchived,
    isMuted,
    isPrivate: channel.type === General.PRIVATE_CHANNEL,
    isUnread: isUnread && !mentionsCount,
  });
  // Later styles win where they set the same property, so the order is one of precedence. Muting
  // comes last to override the highlight, and it also keeps an unread name from being bold.
  const nameStyles = [
    isUnread && !isMuted ? textStyle.bold : textStyle.regular,
    styles.text,
    isUnread && styles.highlight,
    isActive && styles.textActive,
    isOnCenterBg && styles.textOnCenterBg,
    isMuted && (isOnCenterBg ? styles.mutedOnCenterBg : styles.muted),
  ];
  // In `ChannelIcon` the derived values must follow the spread: on a phone they replace a raw
  // `isActive` of true with false. The badge stays mounted without mentions and is hidden by
  // `visible`, since it needs to be there to fade out.
  return (
    <Pressable
      role="button"
      aria-current={isActive}
      aria-label={label}
      onPress={() => onPress(channel)}
      style={dimsOnPress([
        styles.container,
        isOnHome && styles.onHome,
        isActive && styles.activeItem,
        isActive && isOnHome && styles.activeOnHome,
        Boolean(teamDisplayName) && !isTablet && styles.withTeam,
      ])}
      testID={testID}
    >
      <ChannelIcon
        {...props}
        isActive={isActive}
        isArchived={isArchived}
        isUnread={isUnread}
        shared={Boolean(channel.shared)}
        size={24}
        style={styles.icon}
        teammateId={teammateId}
        testID={testID}
        type={channel.type}
      />
      <ChannelBody {...props} channelName={handle} displayName={displayName} testID={testID} textStyles={nameStyles} />
      <View style={styles.filler} />
      <Badge
        style={[styles.badge, isMuted && styles.mutedBadge, isOnCenterBg && styles.badgeOnCenterBg]}
        value={mentionsCount}
        visible={mentionsCount > 0}
      />
      {props.hasCall && <GlimmarkIcon name="phone-in-talk" size={16} style={[nameStyles, styles.hasCall]} />}
    </Pressable>
  );
}

/**
 * This is a hook, so it has to run on every render. That is why the condition is passed in and not
 * put around the call.
 */
function useDisplayName(channel: ChannelModel | ApiChannel, { isWithOneself }: { isWithOneself: boolean }) {
  const { formatMessage } = useIntl();
  const displayName = 'displayName' in channel ? channel.displayName : channel.display_name;
  const you = { id: t('channel_header.directchannel.you'), defaultMessage: '{displayName} (you)' };
  return isWithOneself ? formatMessage(you, { displayName }) : displayName;
}
