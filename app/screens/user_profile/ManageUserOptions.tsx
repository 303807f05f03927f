import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { useRef } from 'react';
import { useIntl } from 'react-intl';
import { Alert, View } from 'react-native';
import { updateChannelMemberSchemeRoles } from '@/actions/remote/channel';
import { removeMemberFromChannel } from '@/actions/remote/channel_membership';
import { fetchChannelStats } from '@/actions/remote/load_channels';
import { OptionItem } from '@/components/option/OptionItem';
import { Events, Screens } from '@/constants';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { alertErrorWithFallback } from '@/utils/alerts';
import { DeviceEvents } from '@/utils/device_events';
import type { CatalogueText } from '@/utils/server/client_error';
import { changeOpacity } from '@/utils/theme/color';
import { DIVIDER_MARGIN } from './profile_parts';

interface Props {
  channelId: string;
  userId: string;
  isChannelAdmin: boolean;
  canChangeMemberRoles: boolean;
}

/** Changes a member's role or removes the member. The list of members hears by events what the server has accepted. */
export function ManageUserOptions({ channelId, userId, isChannelAdmin, canChangeMemberRoles }: Props) {
  const { formatMessage } = useIntl();
  const line = changeOpacity(useTheme().centerChannelColor, 0.16);
  const serverUrl = useServerUrl();
  const ask = useAsking();

  const roleLabel = isChannelAdmin ? TEXTS.makeMember : TEXTS.makeAdmin;

  async function changeRole() {
    const schemeAdmin = !isChannelAdmin;
    const request = () =>
      updateChannelMemberSchemeRoles(serverUrl, channelId, { userId, isSchemeUser: true, isSchemeAdmin: schemeAdmin });
    if (await ask(request, { title: roleLabel, fallback: TEXTS.roleFailed })) {
      DeviceEvents.emit(Events.MANAGE_USER_CHANGE_ROLE, { userId, schemeAdmin });
    }
  }

  async function remove() {
    const request = () => removeMemberFromChannel(serverUrl, channelId, userId);
    if (!(await ask(request, { title: TEXTS.removeMember, fallback: TEXTS.removalFailed }))) return;
    void fetchChannelStats(serverUrl, channelId);
    DeviceEvents.emit(Events.REMOVE_USER_FROM_CHANNEL, userId);
  }

  const confirmRemoval = usePreventDoubleTap(() =>
    Alert.alert(
      formatMessage(TEXTS.removeMember),
      formatMessage(TEXTS.question),
      [
        { text: formatMessage(TEXTS.cancel), style: 'cancel' },
        { text: formatMessage(TEXTS.remove), style: 'destructive', onPress: remove },
      ],
      { cancelable: false },
    ),
  );

  return (
    <>
      <View style={{ backgroundColor: line, height: 1, marginVertical: DIVIDER_MARGIN }} />
      {canChangeMemberRoles && (
        <OptionItem
          type="default"
          icon="account-outline"
          label={formatMessage(roleLabel)}
          action={changeRole}
          testID="channel.change_member_role"
        />
      )}
      <OptionItem
        type="default"
        icon="trash-can-outline"
        destructive
        label={formatMessage(TEXTS.removeMember)}
        action={confirmRemoval}
        testID="channel.remove_member"
      />
    </>
  );
}

/** Sends one request at a time and closes the sheet after it. Resolves to whether the request succeeded. */
function useAsking() {
  const intl = useIntl();
  const isInFront = useIsInFront();
  const hasAsked = useRef(false);
  return async (
    request: () => Promise<{ error?: Error }>,
    failure: { title: CatalogueText; fallback: CatalogueText },
  ) => {
    if (hasAsked.current) return false;
    hasAsked.current = true;
    const { error } = await request();
    if (isInFront()) await dismissBottomSheet(Screens.USER_PROFILE);
    hasAsked.current = false;
    if (error) alertErrorWithFallback(intl, error, failure);
    return !error;
  };
}

const TEXTS = {
  makeAdmin: { id: t('mobile.manage_members.make_channel_admin'), defaultMessage: 'Make Channel Admin' },
  makeMember: { id: t('mobile.manage_members.make_channel_member'), defaultMessage: 'Make Channel Member' },
  removeMember: { id: t('mobile.manage_members.remove_member'), defaultMessage: 'Remove from Channel' },
  question: {
    id: t('mobile.manage_members.message'),
    defaultMessage: 'Are you sure you want to remove the selected member from the channel?',
  },
  cancel: { id: t('mobile.manage_members.cancel'), defaultMessage: 'Cancel' },
  remove: { id: t('mobile.manage_members.remove'), defaultMessage: 'Remove' },
  roleFailed: {
    id: t('mobile.manage_members.change_role.error'),
    defaultMessage: 'An error occurred while trying to update the role. Please check your connection and try again.',
  },
  removalFailed: {
    id: t('mobile.manage_members.remove.error'),
    defaultMessage: 'An error occurred while trying to remove the member. Please check your connection and try again.',
  },
};
