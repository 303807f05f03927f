/*
 * Supplies the field with the observed setting for how teammates are named, so a change of it
 * redraws the field.
 */
import { observeTeammateNameDisplay } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { AutoCompleteSelectorView } from './AutoCompleteSelectorView';

export const AutoCompleteSelector = withObservables([], ({ database }) => ({
  teammateNameDisplay: observeTeammateNameDisplay(database),
}))(AutoCompleteSelectorView);
