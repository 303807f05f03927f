import { useState } from 'react';
import { useIntl } from 'react-intl';
import { makeDirectChannel, makeGroupChannel } from '@/actions/remote/direct_channel';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import type { ApiUser } from '@/types/user';
import { alertErrorWithFallback } from '@/utils/alerts';
import { displayUsername } from '@/utils/user';

const NO_DIRECT_MESSAGE = {
  id: t('mobile.open_dm.error'),
  defaultMessage: "We couldn't open a direct message with {displayName}. Please check your connection and try again.",
};
const NO_GROUP_MESSAGE = {
  id: t('mobile.open_gm.error'),
  defaultMessage: "We couldn't open a group message with those users. Please check your connection and try again.",
};

/** Opens the message with the people given; `onStarted` follows. */
export function useConversation(teammateNameDisplay: string, onStarted: () => unknown) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const [isStarting, setStarting] = useState(false);

  const openDirect = async (user: ApiUser) => {
    const displayName = displayUsername(user, intl.locale, teammateNameDisplay);
    const { error } = await makeDirectChannel(serverUrl, user.id, displayName);
    if (error) alertErrorWithFallback(intl, error, NO_DIRECT_MESSAGE, { displayName });
    return !error;
  };
  const openGroup = async (users: ApiUser[]) => {
    const { error } = await makeGroupChannel(
      serverUrl,
      users.map(({ id }) => id),
    );
    if (error) alertErrorWithFallback(intl, error, NO_GROUP_MESSAGE);
    return !error;
  };
  const start = async (users: ApiUser[]) => {
    const [first, ...others] = users;
    if (!first || isStarting) return;
    setStarting(true);
    if (await (others.length ? openGroup(users) : openDirect(first))) onStarted();
    else setStarting(false);
  };
  return { isStarting, start };
}
