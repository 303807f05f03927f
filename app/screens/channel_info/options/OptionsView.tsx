/*
 * Draws the list of channel options: the two switches, then rows that open other screens, some of
 * them with a count or the current push level beside the label. Each such row is described by a
 * Destination constant and turned into an OptionItem by the local row function, which passes the
 * channel id on to the opened screen. The channel type, the permissions and the feature flags
 * decide which rows appear.
 */
import type { ScreenOptions } from '@platform/navigation/screen_options';
import { Platform } from '@platform/react_native/platform';
import { type MessageDescriptor, useIntl } from 'react-intl';
import { CopyChannelLinkOption } from '@/components/channel/actions/CopyChannelLinkOption';
import { channelSubtitle, getHeaderOptions } from '@/components/channel/actions/open_channel_screens';
import { OptionItem } from '@/components/option/OptionItem';
import { General, NotificationLevel, Screens } from '@/constants';
import type { GlyphName } from '@/constants/glyphs';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { goToScreen } from '@/navigation/navigation';
import type { ScreenFor } from '@/navigation/screen_props';
import { useTheme } from '@/theme/theme_context';
import { isTypeDMorGM } from '@/utils/channel/channel';
import { secureGetFromRecord } from '@/utils/values';
import { AutoFollowThreads, IgnoreMentions } from './NotifySwitch';

/**
 * Partial because the numbers may not be known yet; a missing one leaves its row without a number.
 */
export type Counts = Partial<Record<'files' | 'members' | 'pinnedPosts', number>>;

interface Props {
  channelId: string;
  type: string;
  displayName: string;
  counts: Counts;
  notifying: { followsThreads: boolean; ignoresMentions: boolean; pushLevel: string };
  /** Whether calls are on. The link is then copied by a row here, since its box has made room for the calls button. */
  callsEnabled: boolean;
  isCRTEnabled: boolean;
  canManageMembers: boolean;
  canManageSettings: boolean;
}

/**
 * The part of a row that never changes. The screen must accept a channelId prop, since row passes
 * one to whichever screen it opens.
 */
interface Destination {
  screen: ScreenFor<{ channelId: string }>;
  icon: GlyphName;
  /** The text of the row, and the title of the screen that it opens. */
  label: MessageDescriptor;
}

export function OptionsView({ channelId, type, displayName, counts, notifying, ...props }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  // True for a direct message only. A group message counts as not direct here, so it still gets
  // the switches and the Members row.
  const isDirect = type === General.DM_CHANNEL;
  const channel = { channelId, displayName };
  const subtitle = channelSubtitle(theme, displayName);
  // All rows share this one wrapped goToScreen, so there is one double-tap guard for the whole
  // list and not one for each row.
  const open = usePreventDoubleTap(goToScreen);

  // Called as a plain function and not used as a component: a component created during render
  // would be a new type each time, and React would mount its rows afresh. The count goes through
  // toString, so 0 pinned posts shows as '0' while an unknown count stays undefined. Options
  // replace the default top bar with its subtitle as a whole; even an empty object does so,
  // because ?? falls back only on null or undefined.
  const row = (
    { screen, icon, label }: Destination,
    { info, options, more }: { info?: string | number; options?: ScreenOptions; more?: { inModal: boolean } } = {},
  ) => (
    <OptionItem
      type={Platform.OS === 'ios' ? 'arrow' : 'default'}
      action={() =>
        open(screen, formatMessage(label), {
          passProps: { channelId, ...more },
          options: options ?? { topBar: { subtitle } },
        })
      }
      icon={icon}
      info={info?.toString()}
      label={formatMessage(label)}
    />
  );
  // A push level that has no entry in LEVELS is shown with the text of DEFAULT_LEVEL.
  const level = formatMessage(secureGetFromRecord(LEVELS, notifying.pushLevel) ?? DEFAULT_LEVEL);
  // Add members needs inModal twice: once for the header options and once as a prop of the opened
  // screen. The link row tests isTypeDMorGM and not isDirect, so that group messages are left out
  // as well.
  return (
    <>
      {!isDirect && props.isCRTEnabled && <AutoFollowThreads {...channel} isOn={notifying.followsThreads} />}
      {!isDirect && <IgnoreMentions {...channel} isOn={notifying.ignoresMentions} />}
      {row(NOTIFICATIONS, { info: level })}
      {row(PINNED_MESSAGES, { info: counts.pinnedPosts })}
      {row(FILES, { info: counts.files })}
      {!isDirect && row(MEMBERS, { info: counts.members })}
      {props.canManageMembers &&
        row(ADD_MEMBERS, {
          info: '',
          options: getHeaderOptions(theme, displayName, { inModal: true }),
          more: { inModal: true },
        })}
      {props.callsEnabled && !isTypeDMorGM(type) && <CopyChannelLinkOption channelId={channelId} />}
      {props.canManageSettings && row(EDIT_CHANNEL, { info: '', options: {} })}
    </>
  );
}

const NOTIFICATIONS: Destination = {
  screen: Screens.CHANNEL_NOTIFICATION_PREFERENCES,
  icon: 'cellphone',
  label: { id: t('channel_info.mobile_notifications'), defaultMessage: 'Mobile Notifications' },
};
const PINNED_MESSAGES: Destination = {
  screen: Screens.PINNED_MESSAGES,
  icon: 'pin-outline',
  label: { id: t('channel_info.pinned_messages'), defaultMessage: 'Pinned Messages' },
};
const FILES: Destination = {
  screen: Screens.CHANNEL_FILES,
  icon: 'file-text-outline',
  label: { id: t('channel_info.channel_files'), defaultMessage: 'Files' },
};
const MEMBERS: Destination = {
  screen: Screens.MANAGE_CHANNEL_MEMBERS,
  icon: 'account-multiple-outline',
  label: { id: t('channel_info.members'), defaultMessage: 'Members' },
};
const ADD_MEMBERS: Destination = {
  screen: Screens.CHANNEL_ADD_MEMBERS,
  icon: 'account-plus-outline',
  label: { id: t('channel_info.add_members'), defaultMessage: 'Add members' },
};
const EDIT_CHANNEL: Destination = {
  screen: Screens.CREATE_OR_EDIT_CHANNEL,
  icon: 'pencil-outline',
  label: { id: t('screens.channel_edit'), defaultMessage: 'Edit Channel' },
};

/**
 * Short names of the push levels for the info text beside Mobile Notifications, keyed by the value
 * that notifying.pushLevel holds.
 */
const LEVELS: Record<string, MessageDescriptor> = {
  [NotificationLevel.ALL]: { id: t('channel_info.notification.all'), defaultMessage: 'All' },
  [NotificationLevel.MENTION]: { id: t('channel_info.notification.mention'), defaultMessage: 'Mentions' },
  [NotificationLevel.NONE]: { id: t('channel_info.notification.none'), defaultMessage: 'Never' },
};
const DEFAULT_LEVEL = { id: t('channel_info.notification.default'), defaultMessage: 'Default' };
