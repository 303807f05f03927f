import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { focusFrontScreen } from '@platform/navigation/use_returning_focus';
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { makeDirectChannel, makeGroupChannel } from '@/actions/remote/direct_channel';
import { useServerUrl } from '@/hooks/server_context';
import type { ApiUser } from '@/types/user';
import { alertNoDirectMessage, alertNoGroupMessage } from '@/utils/alerts';
import { displayUsername } from '@/utils/user/user';

interface Form {
  /** Forgets the picked people, also when the screen has closed meanwhile. */
  discard: () => void;
  close: () => unknown;
}

/** Opens the direct or group message with the given people, and then closes the form. */
export function useConversation(teammateNameDisplay: string, { discard, close }: Form) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const isInFront = useIsInFront();
  const [isStarting, setStarting] = useState(false);

  const makeDirect = async (user: ApiUser) => {
    const displayName = displayUsername(user, { locale: intl.locale, teammateNameDisplay });
    const { error, data } = await makeDirectChannel(serverUrl, user.id, { displayName, shouldSwitchToChannel: false });
    if (error) alertNoDirectMessage(intl, error, displayName);
    return data;
  };
  const makeGroup = async (users: ApiUser[]) => {
    const userIds = users.map(({ id }) => id);
    const { error, data } = await makeGroupChannel(serverUrl, userIds, { shouldSwitchToChannel: false });
    if (error) alertNoGroupMessage(intl, error);
    return data;
  };
  const start = async (users: ApiUser[]) => {
    const [first, ...others] = users;
    if (!first || isStarting) return;
    setStarting(true);
    const channel = await (others.length ? makeGroup(users) : makeDirect(first));
    if (channel) discard();
    if (!channel || !isInFront()) return setStarting(false);
    void switchToChannelById(serverUrl, channel.id);
    await close();
    focusFrontScreen();
  };
  return { isStarting, start };
}
