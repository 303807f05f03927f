import { keepPressed } from '@platform/navigation/keep_pressed';
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { focusFrontScreen } from '@platform/navigation/use_returning_focus';
import { useRef } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { switchToGlobalThreads } from '@/actions/local/thread';
import { joinChannelIfNeeded } from '@/actions/remote/channel_membership';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { makeDirectChannel } from '@/actions/remote/direct_channel';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { displayUsername } from '@/utils/user/user';
import { type Row, THREADS } from './result_rows';

interface Options {
  /** Resolves when the screen has closed. Only then can another screen open without closing with it. */
  close: () => Promise<void>;
  teammateNameDisplay?: string;
  /** Called when a request that must come first begins or ends. */
  onWaiting?: (isWaiting: boolean) => void;
}

const CANT_JOIN = { id: t('mobile.join_channel.error'), defaultMessage: "We couldn't join the channel {displayName}." };
const CANT_WRITE = {
  id: t('mobile.direct_message.error'),
  defaultMessage: "We couldn't open a DM with {displayName}.",
};

/** Returns a function that opens what a row stands for, and closes the screen. It opens one row at a time. */
export function useOpenRow({ close, teammateNameDisplay, onWaiting }: Options) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const isInFront = useIsInFront();
  const isOpening = useRef(false);
  const openRow = async (row: Row) => {
    if (isOpening.current) return;
    isOpening.current = true;
    onWaiting?.(true);
    const open = await prepare(row, serverUrl, { intl, teammateNameDisplay });
    onWaiting?.(false);
    if (open && isInFront()) {
      await close();
      focusFrontScreen();
      await open();
    }
    isOpening.current = false;
  };
  return (row: Row) => void keepPressed(openRow(row));
}

/** Returns the function that opens what the row stands for. If there is nothing to open, it has alerted the reason. */
async function prepare(
  row: Row,
  serverUrl: string,
  { intl, teammateNameDisplay }: { intl: IntlShape; teammateNameDisplay?: string },
) {
  if (row === THREADS) return () => switchToGlobalThreads(serverUrl);
  if ('teamId' in row) return () => switchToChannelById(serverUrl, row.id);

  if ('username' in row) {
    const displayName = displayUsername(row, { locale: intl.locale, teammateNameDisplay });
    const { data, error } = await makeDirectChannel(serverUrl, row.id, { displayName, shouldSwitchToChannel: false });
    if (data && !error) return () => switchToChannelById(serverUrl, data.id);
    return Alert.alert('', intl.formatMessage(CANT_WRITE, { displayName }));
  }

  const { error } = await joinChannelIfNeeded(serverUrl, row.id);
  // The last argument says that the channel was just joined, so that it isn't kept in the list as unread.
  if (!error) return () => switchToChannelById(serverUrl, row.id, { skipLastUnread: true });
  return Alert.alert('', intl.formatMessage(CANT_JOIN, { displayName: row.display_name }));
}
