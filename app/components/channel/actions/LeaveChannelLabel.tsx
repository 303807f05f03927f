import { type IntlShape, useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { map } from 'rxjs';
import { closeConversation, leaveChannel } from '@/actions/remote/channel_membership';
import { OptionItem } from '@/components/option/OptionItem';
import { SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import { General } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import { observeChannel } from '@/database/queries/channel';
import { observeCurrentUser } from '@/database/queries/user';
import { useIsTablet } from '@/hooks/device';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { dismissAllModalsAndPopToRoot, dismissBottomSheet } from '@/navigation/navigation';
import { alertErrorWithFallback } from '@/utils/alerts';
import { isDMorGM } from '@/utils/channel/channel';

interface Props {
  channel?: ChannelModel;
  isGuest: boolean;
  /** Whether the row is in a screen. Otherwise it is in a sheet. */
  isOptionItem?: boolean;
}

function LeaveChannelLabelView({ channel, isGuest, isOptionItem }: Props) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const isTablet = useIsTablet();
  if (!channel || !canLeave(channel, { isGuest })) return null;

  async function closeScreens() {
    await dismissBottomSheet();
    if (!isTablet) await dismissAllModalsAndPopToRoot();
  }
  const onPress = () => Promise.all([leave(intl, serverUrl, channel), closeScreens()]);
  const ask = () => confirm(intl, channel, { isGuest, onPress });

  const { label, icon } = wordingOf(channel);
  return isOptionItem ? (
    <OptionItem type="default" action={ask} destructive icon={icon} label={intl.formatMessage(label)} />
  ) : (
    <SlideUpPanelItem destructive leftIcon={icon} onPress={ask} text={intl.formatMessage(label)} />
  );
}

/** The option that leaves a channel, or closes a direct or group message. */
export const LeaveChannelLabel = withObservables(['channelId'], ({ database, channelId }) => ({
  channel: observeChannel(database, channelId),
  isGuest: observeCurrentUser(database).pipe(map((user) => user?.isGuest ?? false)),
}))(LeaveChannelLabelView);

/** Nobody but guests can leave the default channel of a team. */
export const canLeave = ({ name }: Pick<ChannelModel, 'name'>, { isGuest }: { isGuest: boolean }) =>
  name !== General.DEFAULT_CHANNEL || isGuest;

interface Confirming {
  isGuest: boolean;
  onPress: () => void;
}

function confirm({ formatMessage }: IntlShape, channel: ChannelModel, { isGuest, onPress }: Confirming) {
  const { label, question, answer } = wordingOf(channel);
  const asked = isGuest && channel.type === General.OPEN_CHANNEL ? PUBLIC_TO_GUEST : question;
  Alert.alert(formatMessage(label), formatMessage(asked, { displayName: channel.displayName }), [
    { text: formatMessage({ id: t('mobile.post.cancel'), defaultMessage: 'Cancel' }), style: 'cancel' },
    { text: formatMessage(answer), style: 'destructive', onPress },
  ]);
}

async function leave(intl: IntlShape, serverUrl: string, channel: ChannelModel) {
  const { id, displayName } = channel;
  const { error } = await (isDMorGM(channel) ? closeConversation : leaveChannel)(serverUrl, id);
  const { label: title, failure: fallback } = wordingOf(channel);
  if (error) alertErrorWithFallback(intl, error, { title, fallback, values: { displayName } });
}

function wordingOf({ type }: ChannelModel) {
  if (type === General.DM_CHANNEL) return DIRECT;
  if (type === General.GM_CHANNEL) return GROUP;
  return type === General.PRIVATE_CHANNEL ? PRIVATE : PUBLIC;
}

const PUBLIC = {
  icon: 'exit-to-app',
  label: { id: t('channel_info.leave_channel'), defaultMessage: 'Leave channel' },
  question: {
    id: t('channel_info.leave_public_channel'),
    defaultMessage: 'Are you sure you want to leave the public channel {displayName}? You can always rejoin.',
  },
  answer: { id: t('channel_info.leave'), defaultMessage: 'Leave' },
  failure: {
    id: t('channel_info.leave_failed'),
    defaultMessage: 'We couldn’t leave {displayName}. Please check your connection and try again.',
  },
} as const;
/** Guests can't join channels by themselves. */
const PUBLIC_TO_GUEST = {
  id: t('channel_info.leave_public_channel_as_guest'),
  defaultMessage:
    "Are you sure you want to leave the public channel {displayName}? You cannot rejoin the channel unless you're invited again.",
};
const PRIVATE = {
  ...PUBLIC,
  question: {
    id: t('channel_info.leave_private_channel'),
    defaultMessage:
      "Are you sure you want to leave the private channel {displayName}? You cannot rejoin the channel unless you're invited again.",
  },
};
const DIRECT = {
  icon: 'close',
  label: { id: t('channel_info.close_dm'), defaultMessage: 'Close direct message' },
  question: {
    id: t('channel_info.close_dm_channel'),
    defaultMessage:
      'Are you sure you want to close this direct message? This will remove it from your home screen, but you can always open it again.',
  },
  answer: { id: t('channel_info.close'), defaultMessage: 'Close' },
  failure: {
    id: t('channel_info.close_failed'),
    defaultMessage:
      'We couldn’t close the conversation with {displayName}. Please check your connection and try again.',
  },
} as const;
const GROUP = {
  ...DIRECT,
  label: { id: t('channel_info.close_gm'), defaultMessage: 'Close group message' },
  question: {
    id: t('channel_info.close_gm_channel'),
    defaultMessage:
      'Are you sure you want to close this group message? This will remove it from your home screen, but you can always open it again.',
  },
};
