import { afterPaint } from '@platform/device/after_paint';
import type { ComponentProps } from 'react';
import { defer } from 'rxjs';
import { readDraft } from '@/actions/local/draft';
import { observeWritingAccess } from '@/database/queries/writing_access';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { ComposerRoom } from './ComposerRoom';
import { observeComposerSettings, observeDraftExtras } from './observe_composer';
import { PostDraftView } from './PostDraftView';

type Props = Omit<ComponentProps<typeof ObservedPostDraft>, 'serverUrl' | 'rootId'> & { rootId?: string };

/**
 * The lower end of a channel or thread: the composer, or a notice that says why nobody can write here. The `key`
 * creates a new composer for each draft.
 */
export function PostDraft({ rootId = '', ...props }: Props) {
  const serverUrl = useServerUrl();
  return <ObservedPostDraft key={`${serverUrl} ${props.channelId} ${rootId}`} {...props} {...{ serverUrl, rootId }} />;
}

const ObservedPostDraft = withObservables(
  ['serverUrl', 'channelId', 'rootId'],
  ({ database, serverUrl, channelId, rootId }) => ({
    // Reads the text only once: later changes come from the field itself. `readDraft` waits until a composer that was
    // just closed has saved its text.
    message: defer(async () => {
      await afterPaint(); // lets the browser draw the posts first
      return (await readDraft({ serverUrl, channelId, rootId }))?.message ?? '';
    }),
    extras: observeDraftExtras(database, channelId, rootId),
    access: observeWritingAccess(database, channelId),
    settings: observeComposerSettings(database, channelId),
  }),
)(PostDraftView, ComposerRoom);
