import { getNetworkState } from '@platform/device/network_state';
import type { ComponentProps } from 'react';
import { useIntl } from 'react-intl';
import { getLastFailure } from '@/actions/attempt';
import { useServerDisplayName, useServerUrl } from '@/hooks/server_context';
import { useReconnection } from '@/hooks/use_reconnection';
import { t } from '@/i18n/messages';
import { isNetworkFailure, nameLostConnection } from '@/utils/server/client_error';
import { LoadingError } from './LoadingError';

interface Props extends Omit<ComponentProps<typeof LoadingError>, 'title' | 'message'> {
  /** Is looked at only to tell a lost connection apart. By default it is the server's last failure. */
  error?: unknown;
  /** Whether nothing of the server could be loaded, not just this list. */
  isWholeServer?: boolean;
}

/** Shown in place of something that the server didn't send. Tries again when the server is connected again. */
export function ServerLoadError({ error, isWholeServer = false, ...props }: Props) {
  const { formatMessage } = useIntl();
  const serverUrl = useServerUrl();
  const serverName = useServerDisplayName();
  useReconnection(() => props.loading || props.onRetry());
  const isReachable = getNetworkState().reachable;
  if (!isReachable || isNetworkFailure(error ?? getLastFailure(serverUrl))) {
    return <LoadingError {...props} title={formatMessage(nameLostConnection({ isReachable }))} />;
  }
  const { title, message } = isWholeServer ? SERVER : LIST;
  return <LoadingError {...props} title={formatMessage(title, { serverName })} message={formatMessage(message)} />;
}

const SERVER = {
  title: { id: t('load_teams_error.title'), defaultMessage: "Couldn't load {serverName}" },
  message: {
    id: t('load_teams_error.message'),
    defaultMessage: 'There was a problem loading content for this server.',
  },
};
const LIST = {
  title: { id: t('load_error.title'), defaultMessage: 'This couldn’t be loaded' },
  message: {
    id: t('terms_of_service.api_error'),
    defaultMessage: 'Unable to complete the request. If this issue persists, contact your System Administrator.',
  },
};
