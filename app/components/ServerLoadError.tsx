import { getNetworkState } from '@platform/device/network_state';
import type { ComponentProps } from 'react';
import { useIntl } from 'react-intl';
import { useServerDisplayName } from '@/hooks/server_context';
import { useReconnection } from '@/hooks/use_reconnection';
import { t } from '@/i18n/messages';
import { isNetworkFailure, nameLostConnection } from '@/utils/server/client_error';
import { LoadingError } from './LoadingError';

interface Props extends Omit<ComponentProps<typeof LoadingError>, 'title' | 'message'> {
  /** Is looked at only to tell a lost connection apart. */
  error?: unknown;
}

/** Shown in place of something that the server didn't send. Tries again when the server is connected again. */
export function ServerLoadError({ error, ...props }: Props) {
  const { formatMessage } = useIntl();
  const serverName = useServerDisplayName();
  useReconnection(() => props.loading || props.onRetry());
  if (isNetworkFailure(error)) {
    const isReachable = getNetworkState().reachable;
    return <LoadingError {...props} title={formatMessage(nameLostConnection({ isReachable }))} />;
  }
  const title = { id: t('load_teams_error.title'), defaultMessage: "Couldn't load {serverName}" };
  const message = {
    id: t('load_teams_error.message'),
    defaultMessage: 'There was a problem loading content for this server.',
  };
  return <LoadingError {...props} title={formatMessage(title, { serverName })} message={formatMessage(message)} />;
}
