/*
 * Binds the view to one server, whose address withServerUrl must supply before observeCommandScope
 * can use it.
 */
import { withServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { observeCommandScope } from './observe_command_scope';
import { SlashSuggestionView } from './SlashSuggestionView';

export const SlashSuggestion = withServerUrl(withObservables(['serverUrl'], observeCommandScope)(SlashSuggestionView));
