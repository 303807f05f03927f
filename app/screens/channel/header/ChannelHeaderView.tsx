/*
 * Draws the top bar of a channel and turns touches on it into navigation: back to the former
 * screen, to the channel's info, or to the sheet of quick actions. What it shows about the channel
 * arrives as props; the one state declared here tells whether the channel has been gone long
 * enough to count as closed. That value decides whether the second line, the badge, the touchable
 * title and the button are there. The second line comes from a hook that returns ready props for
 * the header, so that it can be left out as a whole.
 */
import { Platform } from '@platform/react_native/platform';
import { useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard, Text, View } from 'react-native';
import { useAreCallsEnabled } from '@/calls/views';
import { CHANNEL_INFO, VIEW_INFO } from '@/components/channel/actions/InfoBox';
import { openChannelInfo } from '@/components/channel/actions/open_channel_screens';
import { NavHeader } from '@/components/header/NavHeader';
import { OtherMentionsBadge } from '@/components/header/OtherMentionsBadge';
import { CustomStatusEmoji } from '@/components/user/CustomStatusEmoji';
import { General } from '@/constants';
import type { UserModel } from '@/database/models/user';
import { useIsTablet } from '@/hooks/device';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { popTopScreen } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { getLiveCustomStatus } from '@/utils/user/user';
import { openQuickActions } from './ChannelQuickAction';

/** How long a switch between two channels takes at most, but for very slow devices. */
const SWITCH_MS = 1000;

interface Props {
  channelId: string;
  componentId: string;
  /** Whether the channel is shown beside the channel list. */
  isTabletView?: boolean;
  channelType?: string;
  mayLeave: boolean;
  displayName: string;
  currentUserId: string;
  /** The other user in a direct message. */
  partner?: UserModel;
  memberCount: number;
  isCustomStatusEnabled: boolean;
}

export function ChannelHeaderView(props: Props) {
  const { channelId, componentId, isTabletView, channelType, displayName, mayLeave, partner, currentUserId } = props;
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const isTablet = useIsTablet();
  const callsEnabled = useAreCallsEnabled(channelId, { channelType });
  // While the header keeps its buttons between two channels, `channelId` is the empty string, and
  // a touch then ends at this check instead of opening the info of no channel.
  const openInfo = usePreventDoubleTap(
    () => channelId && openChannelInfo(theme, formatMessage(infoTitleOf(channelType)), channelId),
  );
  const openActions = () =>
    openQuickActions(theme, formatMessage(ACTIONS), { channelId, channelType, mayLeave, callsEnabled });

  function goBack() {
    Keyboard.dismiss();
    void popTopScreen(componentId);
  }

  const hasChannel = !useIsClosed(channelId);
  const subtitle = useSubtitle(props);
  // On a tablet the button skips the sheet and opens the same info as a touch on the title.
  const actions = {
    iconName: Platform.OS === 'android' ? ('dots-vertical' as const) : ('dots-horizontal' as const),
    accessibilityLabel: formatMessage(ACTIONS),
    onPress: isTablet ? openInfo : openActions,
  };
  // Spreading `false` adds no props, so a closed channel loses the subtitle and its companion
  // together. In a direct message with oneself the partner is the current user, and the title
  // "ann" becomes "ann (you)".
  return (
    <NavHeader
      {...(hasChannel && subtitle)}
      title={partner?.id === currentUserId ? formatMessage(OWN, { displayName }) : displayName}
      showBackButton={!(isTablet && isTabletView)}
      onBackPress={goBack}
      leftComponent={!isTablet && hasChannel && <OtherMentionsBadge channelId={channelId} />}
      onTitlePress={hasChannel ? openInfo : undefined}
      rightButtons={hasChannel ? [actions] : []}
    />
  );
}

/**
 * On a tablet the last channel may have been closed. Between two channels there is none either: the header then keeps its
 * buttons, since new ones would flicker, and take no touch at first.
 */
function useIsClosed(channelId: string): boolean {
  // A header that starts without a channel counts as closed from its first rendering, without the
  // wait.
  const [isClosed, setClosed] = useState(channelId === '');
  // Each new ID clears the former timer. Going from "c1" to "" and on to "c2" within 1000 ms
  // therefore never sets the state to closed; an ID that stays empty for that long does.
  useEffect(() => {
    const timer = setTimeout(() => setClosed(channelId === ''), SWITCH_MS);
    return () => clearTimeout(timer);
  }, [channelId]);
  // After a closed channel the state stays true for another second when "c2" opens. Comparing the
  // present ID as well brings the buttons back at once.
  return isClosed && channelId === '';
}

/** In a direct message the other user's custom status, elsewhere the number of members. */
function useSubtitle({ partner, memberCount, isCustomStatusEnabled }: Props) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const status = getLiveCustomStatus(partner);
  // A status that has an emoji but no text ends here too.
  if (!status?.text) {
    // A count of 0 isn't written out: the line then invites to view the info, as it does in a
    // direct message.
    return {
      subtitle: memberCount && !partner ? formatMessage(MEMBERS, { count: memberCount }) : formatMessage(VIEW_INFO),
      subtitleCompanion: <GlimmarkIcon name="chevron-right" size={14} style={styles.chevron} />,
    };
  }
  // There is no `subtitle` in this case: the companion holds the whole line, and a long text is
  // cut to fit it.
  return {
    subtitleCompanion: (
      <View style={styles.status}>
        {isCustomStatusEnabled && <CustomStatusEmoji customStatus={status} emojiSize={13} />}
        <Text numberOfLines={1} style={styles.statusText}>
          {status.text}
        </Text>
      </View>
    ),
  };
}

/**
 * An unknown type gets the general title, so the info can be opened before the type is there.
 */
function infoTitleOf(channelType?: string) {
  if (channelType === General.DM_CHANNEL) return DIRECT_INFO;
  return channelType === General.GM_CHANNEL ? GROUP_INFO : CHANNEL_INFO;
}

const OWN = { id: t('channel_header.directchannel.you'), defaultMessage: '{displayName} (you)' };
const MEMBERS = {
  id: t('channel_header.member_count'),
  defaultMessage: '{count, plural, one {# member} other {# members}}',
};
const ACTIONS = { id: t('channel_header.actions'), defaultMessage: 'Channel actions' };
const DIRECT_INFO = { id: t('screens.channel_info.dm'), defaultMessage: 'Direct message info' };
const GROUP_INFO = { id: t('screens.channel_info.gm'), defaultMessage: 'Group message info' };

const getStyleSheet = makeStyleSheetFromTheme(({ sidebarHeaderTextColor }) => {
  const color = changeOpacity(sidebarHeaderTextColor, 0.72);
  return {
    chevron: { color },
    status: { alignItems: 'center', flexDirection: 'row', flexShrink: 1, gap: 4 },
    statusText: { ...typography('Body', 75), color, flexShrink: 1 },
  };
});
