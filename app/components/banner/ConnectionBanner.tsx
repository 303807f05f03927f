/*
 * Shows a banner about the websocket connection to one server. Effects pass the observed
 * connection and the app's foreground state to a `ConnectionNotice`, which decides with its timers
 * when something shows and reports back through `setState`. The text and colour don't come from
 * the notice but from the connection at each render. A lost connection is worded by whether the
 * network is reachable.
 */
import { addNetworkListener, getNetworkState } from '@platform/device/network_state';
import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet, Text } from 'react-native';
import { useAppState } from '@/hooks/device';
import { withServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import type { WebsocketConnectionState } from '@/managers/server_link';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { type CatalogueText, nameLostConnection } from '@/utils/server/client_error';
import { BannerStrip } from './BannerStrip';
import { ConnectionNotice, type NoticeState } from './connection_notice';

interface Props {
  connection: WebsocketConnectionState;
  /** Whether a connection that is being made as the screen opens gets some time, before the user is told. */
  isPatient?: boolean;
}

function ConnectionBannerView({ connection, isPatient = false }: Props) {
  const { formatMessage } = useIntl();
  const { centerChannelBg, centerChannelColor, onlineIndicator } = useTheme();
  // The snapshot is just this one value, so other changes of the network state don't redraw the
  // banner.
  const isReachable = useSyncExternalStore(watchNetwork, () => getNetworkState().reachable);
  // `waiting` counts as invisible below: the connection is missing, but the user isn't told yet.
  const notice = useNotice(connection, { isPatient });
  const isConnected = connection === 'connected';
  return (
    <BannerStrip
      isVisible={notice === 'shown' || notice === 'restored'}
      color={isConnected ? onlineIndicator : centerChannelColor}
      testID="connection_banner"
    >
      <Text numberOfLines={1} style={[styles.text, { color: centerChannelBg }]}>
        <GlimmarkIcon name={isConnected ? 'check' : 'information-outline'} size={18} color={centerChannelBg} />
        {`  ${formatMessage(textFor(connection, { isReachable }))}`}
      </Text>
    </BannerStrip>
  );
}

/** Tells the user when the connection to the active server is lost, and when it is back. */
export const ConnectionBanner = withServerUrl(
  withObservables(['serverUrl'], ({ serverUrl }: { serverUrl: string; isPatient?: boolean }) => ({
    connection: WebsocketManagerSingleton.observeWebsocketState(serverUrl),
  }))(ConnectionBannerView),
);

function useNotice(connection: WebsocketConnectionState, { isPatient }: { isPatient: boolean }): NoticeState {
  const isActive = useAppState() === 'active';
  const [state, setState] = useState<NoticeState>('hidden');
  const notice = useRef<ConnectionNotice>(undefined);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the effects below pass on later values.
  useEffect(() => {
    // Made in an effect and not while rendering, because the constructor may set the state and
    // start a timer. The cleanup stops that timer when the banner goes away.
    const own = new ConnectionNotice(connection, setState, { isActive, isPatient });
    notice.current = own;
    return () => own.end();
  }, []);
  // Effects run in the order of the code, so the notice exists by now. The first calls of these
  // two repeat the values it was made with, and it ignores them.
  useEffect(() => notice.current?.setConnection(connection), [connection]);
  useEffect(() => notice.current?.setActive(isActive), [isActive]);
  return state;
}

/**
 * Stands outside the component because `useSyncExternalStore` subscribes anew whenever it is given
 * another function.
 */
function watchNetwork(redraw: () => void) {
  const subscription = addNetworkListener(redraw);
  return () => subscription.remove();
}

function textFor(connection: WebsocketConnectionState, { isReachable }: { isReachable: boolean }): CatalogueText {
  if (connection === 'connected') {
    return { id: t('connection_banner.connected'), defaultMessage: 'Connection restored' };
  }
  if (connection === 'connecting') return { id: t('connection_banner.connecting'), defaultMessage: 'Connecting...' };
  // The network matters only here. While a connection is being made the text stays
  // "Connecting...", even if the network is unreachable.
  return nameLostConnection({ isReachable });
}

const styles = StyleSheet.create({ text: { ...typography('Body', 100, 'SemiBold'), flex: 1, textAlign: 'center' } });
