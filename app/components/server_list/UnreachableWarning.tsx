/*
 * Follows one server's websocket state and renders a warning while that state is `not_connected`.
 * The subscription feeds a boolean, which decides whether `Warning` is rendered at all.
 */
import { useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { t } from '@/i18n/messages';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { Warning } from './Warning';

/** A warning while the server isn't connected. It isn't shown during the first attempt to connect. */
export function UnreachableWarning({ serverUrl }: { serverUrl: string }) {
  const { formatMessage } = useIntl();
  // False until a state arrives, so the warning doesn't flash up on mounting.
  const [isUnreachable, setUnreachable] = useState(false);
  useEffect(() => {
    const state = WebsocketManagerSingleton.observeWebsocketState(serverUrl);
    const subscription = state.subscribe((connection) => setUnreachable(connection === 'not_connected'));
    // Without this, the subscription to the previous server would go on setting the state after
    // `serverUrl` changes.
    return () => subscription.unsubscribe();
  }, [serverUrl]);
  const text = { id: t('server.websocket.unreachable'), defaultMessage: 'Server is unreachable.' };
  return isUnreachable && <Warning text={formatMessage(text)} />;
}
