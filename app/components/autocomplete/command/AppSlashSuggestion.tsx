/*
 * Binds the view to one server. withServerUrl must be the outer wrapper, as observeCommandScope
 * needs the address it supplies.
 */
import { withServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { AppSlashSuggestionView } from './AppSlashSuggestionView';
import { observeCommandScope } from './observe_command_scope';

export const AppSlashSuggestion = withServerUrl(
  withObservables(['serverUrl'], observeCommandScope)(AppSlashSuggestionView),
);
