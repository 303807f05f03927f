/*
 * Fills the shared error view with two translated texts and the state from `useRetry`. Pressing
 * its button runs the initial load of team and channel for the current server again.
 */
import { useIntl } from 'react-intl';
import { retryInitialTeamAndChannel } from '@/actions/remote/initial_load';
import { LoadingError } from '@/components/LoadingError';
import { useServerDisplayName } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { useRetry } from './use_retry';

/** Shown for a team without categories. Every team has some, so loading them must have failed. */
export function LoadCategoriesError() {
  const { formatMessage } = useIntl();
  const serverName = useServerDisplayName();
  const retry = useRetry(retryInitialTeamAndChannel);
  // `{serverName}` is only filled in by `formatMessage` below, so the placeholder and the key
  // passed there must keep the same name.
  const title = { id: t('load_categories_error.title'), defaultMessage: "Couldn't load categories for {serverName}" };
  const message = {
    id: t('load_categories_error.message'),
    defaultMessage: 'There was a problem loading content for this server.',
  };
  return <LoadingError {...retry} title={formatMessage(title, { serverName })} message={formatMessage(message)} />;
}
