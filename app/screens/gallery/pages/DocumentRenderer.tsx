import { observeCanDownloadFiles } from '@/database/queries/config';
import { withObservables } from '@/hooks/with_observables';
import { DocumentRendererView } from './DocumentRendererView';

/** The page of a file that is neither a picture nor a video. */
export const DocumentRenderer = withObservables([], ({ database }) => ({
  canDownloadFiles: observeCanDownloadFiles(database),
}))(DocumentRendererView);
